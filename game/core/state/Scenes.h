// Where the next change of scene leads.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"

namespace GameInformation {

enum class EToScene {
    INTRO,
    LOBBY,
    WORLDMAP,
    FOREST,
    PRODUCTION,
    BOSSRAID,
    BATTLETOWER,
    COOPERATIVEFOREST,
    OCCUPATIONMAP,
    END
};
enum class ForestType {
    NONE,
    FOREST,
    CHAOSGATE,
    DAILYDUNGEON,
    BOSSRAID,
    BATTLETOWER,
    TEMPLE,
    EQUIPMENT,
    DESPAIRTOWER,
    OCCUPATION,
    END
};
enum class EBitAccountLoading {
    NONE,
    LOAD,
    COMPLETE,
    ALL = 2147483647
};  // of the character's data, in the hub's loading step

inline bool ToLobby = false;              // the next loading scene enters the hub
inline bool ToWorldMap = false;           // the next loading scene enters the world map
inline bool toForest = false;             // the next loading scene enters a battle stage
inline bool ToCooperativeForest = false;  // the next loading scene enters the cooperative dungeon
inline bool ToOccupationMap = false;      // the next loading scene enters an occupation stage
inline bool ToBossRaid = false;           // the next loading scene enters the boss raid
inline bool ToBattleTower = false;        // the next loading scene enters the battle tower
inline bool ToBoss = false;               // the next loading scene enters the single-boss battle
inline bool ToProduction = false;         // the next loading scene enters the mine
inline bool ToGuildWar = false;           // the next loading scene enters the guild-war field
inline bool ToIntro = false;
inline bool GuildLoading = false;                 // set true when the player's figure is spawned in the hub's room
inline ForestType forestType = ForestType::NONE;  // the battle mode
inline EBitAccountLoading g_eAccountLoading = EBitAccountLoading::NONE;
inline std::string SceneName;  // of the scene being entered, as behaviours test it
inline bool IsStage(const std::string& scene) { return scene == "Forest" || scene == "CooperativeForest"; }

inline int MAX_REVIVE_LIFE = 5, g_nCurReviveLife = 0;  // revives that a stage allows, and has left

constexpr float MAXDODGE = 0.7f;
inline float MaxDodge() { return MAXDODGE; }
inline int ChannelReferencePoint = 30, BaseChannelCount = 5;
inline bool characterChange = false;  // the channel list is to be built anew

inline bool ToForest() { return toForest; }
void SetToForest(bool on);  // on: also makes the stage an ordinary one

// Sets where "LoadingScreen" leads; the caller loads it.
void ChangeToScene(EToScene destination);

inline bool awaked = false;
inline int monsterNeedTokill = 0, monsterNeedTokillMax = 0;

}  // namespace GameInformation
