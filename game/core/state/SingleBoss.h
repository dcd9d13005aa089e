// The raid on a single boss in "ForestBoss".
#pragma once
#include "game/core/Game.h"

namespace GameInformation {

inline std::string currentBossRoom;  // who is in it: "Marigold:...+Hazelnut:..."
inline int BossGetGold = 0;          // what the victory was worth

}  // namespace GameInformation
