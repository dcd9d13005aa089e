// What players see when their combat power changes.
#pragma once
#include "game/core/Game.h"

struct PowerManager {
    // Shows how much the power has changed. Nothing appears if `beforeValue` is 0, or while a scene loads.
    static void PowerChangeAnimation(double beforeValue, double afterValue);
    static void HidePowerUI();  // hides the display of power while results are shown
};
