// What follows when the event server has worked out the character's combat power anew.
#pragma once
#include <functional>

inline std::function<void(double before, double after)> onPowerChange;
