// Players whom the character has blocked: their messages are not shown, nor their characters in the village.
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
