// The bags that requests change, for whoever keeps them.
#pragma once
#include "game/core/Game.h"

struct AskedBags {
    static inline std::function<void(int bags)> changed;
    static inline std::function<Task(int bags)> load;  // those that are not fresh
};
