// Functions of the village's HUD, for the panels above it. Outside the village they do nothing.
#pragma once
#include "game/core/Game.h"

struct Hud {
    static inline std::function<void(bool evenIfFolded)> showButtons = [](bool) {};  // false: only if not folded away
    static inline std::function<void(std::int64_t)> setUndisplayedGoldCosts = [](auto) {
    };  // gold that is spent, but still shown, as the player has not seen the result yet
};
