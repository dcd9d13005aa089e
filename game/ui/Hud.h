// What lies over the village, for panels above it. Where there is no village, these do nothing.
#pragma once
#include "game/core/Game.h"

struct Hud {
    static inline std::function<void(bool evenIfFolded)> showButtons = [](bool) {};  // else only if they were unfolded
    static inline std::function<void(std::int64_t)> setUndisplayedGoldCosts = [](auto) {
    };  // paid, but not seen yet what for
};
