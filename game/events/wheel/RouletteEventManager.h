// The wheel event that is running.
#pragma once
#include "game/events/EventManager.h"

struct RouletteEventManager {
    static inline int eventID = 0, eventType = EventManager::Roulette;
    static inline List<int> pairIDs;  // ids of the exchanges for costumes
    static void EventDataSetting(const JSONNode& list);
};
