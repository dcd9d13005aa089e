// What greets whoever comes to the village: gifts, offers, what is on.
#pragma once
#include "game/core/runtime/Endings.h"

struct Greetings {
    static inline bool wanted = true;      // not by whoever plays by themselves, as tests do
    static inline bool underWay = false;   // each comes in its turn: none brings the next one itself
    static inline bool giftWaits = false;  // the day's has not been shown: the intro and the guide may come first
    static inline const bool giftEnds = EndsOnTheWayOut(giftWaits);
};
