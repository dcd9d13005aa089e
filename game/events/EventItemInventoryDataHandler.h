// The bag of event items.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

class EventItemInventoryDataHandler {
public:
    struct EventItemData {
        int equipmentID = 0, count = 0;
        std::string itemName;
    };
    static EventItemInventoryDataHandler& Instance();

    int exchangeEquipmentID = 0;          // the coin of the exchange event
    bool firstLoadEventIventory = false;  // the list is up to date; an event item found in a stage makes it false
    List<EventItemData> eventItemList;

    int EventItemSetting(const JSONNode& answer);  // reads the bag from an answer, and returns its code
    Task GetEventItemInventory();                  // asks the server for the bag
    int FindExchangeItemCount() const;
    void SetExchangeItemCount(int count);
    void SetExchangeItemCount(int equipmentID, int count) {
        if (equipmentID == exchangeEquipmentID) SetExchangeItemCount(count);
    }
    void Clear() { eventItemList.clear(); }
};
