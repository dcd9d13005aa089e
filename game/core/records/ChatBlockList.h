// Players whose messages the character does not want to see.
#pragma once
#include "game/core/Game.h"

struct BlockedPlayer {
    std::string name, level, id, gender;
};
inline List<BlockedPlayer> ChatBlockList;  // no name twice
inline bool IsBlocked(std::string_view name) {
    for (auto& one : ChatBlockList)
        if (one.name == name) return true;
    return false;
}
