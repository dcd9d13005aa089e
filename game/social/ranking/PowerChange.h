// What players see when their combat power changes.
#pragma once
#include "game/core/Game.h"

struct PowerManager {
    static void PowerChangeAnimation(double beforeValue, double afterValue);  // not from 0, and not while it loads
    static void HidePowerUI();                                                // the display, while results are shown
};
