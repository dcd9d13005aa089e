// The player's properties, which the other players in his room receive.
#pragma once
#include "engine/net/rooms/RoomWire.h"
#include "game/core/Game.h"

struct GameInfoProperties {
    static inline Props playerProps;
    // Builds the table from the game state, lets the callback add to it, and publishes it whole.
    static void SetProperties(const std::function<void()>& function = {}, bool addBattleData = false);
};
