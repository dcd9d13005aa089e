// The bags that requests change, for whoever keeps them.
#pragma once
#include "game/core/Game.h"

struct BagReloader {
    static inline std::function<void(int bags)> markStale;
    static inline std::function<Task(int bags)> loadStale;  // those that are not fresh
};
