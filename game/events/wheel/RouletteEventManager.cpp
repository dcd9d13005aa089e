#include "game/events/wheel/RouletteEventManager.h"

void RouletteEventManager::EventDataSetting(const JSONNode& list) {
    pairIDs.clear();
    for (int i = 0; i < list.Count(); i++)
        if (int pair = list[i]["PairID"].AsInt(); !pairIDs.Contains(pair)) pairIDs.Add(pair);
}
