// The wheel that is on.
#pragma once
#include "game/events/EventManager.h"

struct RouletteEventManager {
    static inline int eventID = 0, eventType = EventManager::Roulette;
    static inline List<int> pairIDs;  // the exchanges for a costume
    static void EventDataSetting(const JSONNode& list);
};
