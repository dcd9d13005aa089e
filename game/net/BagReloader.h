// Lets `Ask` load those bags again that a request has changed. The inventory sets both functions.
#pragma once
#include "game/core/Game.h"

struct BagReloader {
    static inline std::function<void(int bags)> markBagsStale;
    static inline std::function<Task(int bags)> reloadStaleBags;  // loads those that are marked
};
