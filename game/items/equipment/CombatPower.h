// The character's combat power, as whoever shows it hears of it.
#pragma once
#include <functional>

struct PowerChange {
    double before = 0, after = 0;
    int lastRank = 0;          // 0: none is known
    bool hasRankInfo = false;  // something is known of the place's change, if only that there is none
};
inline std::function<void(PowerChange)> onPowerChange;  // the event server has worked it out anew
inline std::function<void()> hidePowerDisplay;          // while results are shown
