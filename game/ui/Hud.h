// Functions of the village's HUD, for the panels above it. Outside the village they do nothing.
#pragma once
#include "game/core/Game.h"

struct Hud {
    // Shows the village's buttons. If the player has folded them away, they appear only with `evenIfFolded`.
    static inline std::function<void(bool evenIfFolded)> showButtons = [](bool) {};
    static inline std::function<void(std::int64_t)> setUndisplayedGoldCosts = [](auto) {
    };  // gold that was spent but is still shown, because the player has not seen the result yet
    static inline bool keepsPurse = false;  // true: gold and diamonds stay as shown, see RouletteEventScreen
};
