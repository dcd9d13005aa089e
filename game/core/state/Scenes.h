// Which scene is played, and where the next change leads.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"

namespace GameInformation {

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
};  // the character's data: nothing to load, to be loaded by the next loading scene, loaded

struct Destination {
    std::string scene = "Lobby";
    ForestType fight = ForestType::NONE;
    std::string room;  // the room that the scene is played in with others; "": alone
};
inline Destination destination;  // where the next loading scene leads, see game/flow/Ways.h

inline ForestType forestType = ForestType::NONE;  // the battle mode
inline EBitAccountLoading g_eAccountLoading = EBitAccountLoading::NONE;
inline std::string SceneName;  // the scene that is being entered or played
inline bool IsStage(const std::string& scene) { return scene == "Forest" || scene == "CooperativeForest"; }
inline bool HasChat(const std::string& scene) {  // whether players can chat in this fight
    return IsStage(scene) || scene == "BossRaid" || scene == "BattleTower" || scene == "ForestBoss";
}

constexpr float MAXDODGE = 0.7f;
inline float MaxDodge() { return MAXDODGE; }
inline int ChannelReferencePoint = 30, BaseChannelCount = 5;

inline int monsterNeedTokill = 0;

}  // namespace GameInformation
