// Tells the panels that show the character's combat power when it has changed.
#pragma once
#include <functional>

struct PowerChange {
    double before = 0, after = 0;
    int lastRank = 0;          // rank before the change; 0: unknown
    bool hasRankInfo = false;  // false: there is no news about the ranking
};
inline std::function<void(PowerChange)> onPowerChange;  // called when the event server has sent a new value
inline std::function<void()> hidePowerDisplay;          // hides it while a fight's results are shown
