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
};  // of the character's data, in the hub's loading step

struct Destination {
    std::string scene = "Lobby";
    ForestType fight = ForestType::NONE;
    std::string room;  // that is played in there; none alone
};
inline Destination destination;  // of the next loading scene, see flow/Ways.h

inline ForestType forestType = ForestType::NONE;  // the battle mode
inline EBitAccountLoading g_eAccountLoading = EBitAccountLoading::NONE;
inline std::string SceneName;  // of the scene being entered, as behaviours test it
inline bool IsStage(const std::string& scene) { return scene == "Forest" || scene == "CooperativeForest"; }
inline bool HasChat(const std::string& scene) {  // of the fights
    return IsStage(scene) || scene == "BossRaid" || scene == "BattleTower" || scene == "ForestBoss";
}

constexpr float MAXDODGE = 0.7f;
inline float MaxDodge() { return MAXDODGE; }
inline int ChannelReferencePoint = 30, BaseChannelCount = 5;

inline int monsterNeedTokill = 0;

}  // namespace GameInformation
