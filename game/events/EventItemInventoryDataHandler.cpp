#include "game/events/EventItemInventoryDataHandler.h"

#include "game/battle/results/DropItem.h"
#include "game/core/records/AnswerFields.h"
#include "game/net/Ask.h"

using Bag = EventItemInventoryDataHandler;

Bag& Bag::Instance() {
    static auto& instance = *new Bag;
    return instance;
}
static const bool dropListenerRegistered = [] {
    DropItem::onEventItemDropped = [] { Bag::Instance().firstLoadEventIventory = false; };
    return true;
}();

int Bag::EventItemSetting(const JSONNode& answer) {
    static constexpr AnswerField<EventItemData> fields[] = {
        {"Equipment_ID", &EventItemData::equipmentID},
        {"Item_Count", &EventItemData::count},
        {"Event Coin_Christmas", &EventItemData::itemName}};  // so the server calls the name of any item
    int code = answer["retCode"].AsInt();
    if (code < 1) {
        Log("이벤트 아이템 로드 에러 : " + std::to_string(code));
        return code;
    }
    eventItemList.clear();
    for (int i = 0; i < answer["items"].Count(); i++)
        ReadFields(eventItemList.emplace_back(), answer["items"][i], fields);
    firstLoadEventIventory = true;
    return code;
}

Task Bag::GetEventItemInventory() {
    co_await Ask({.script = "Event/EventItemInventory", .root = "eventItemInventory", .take = [](const JSONNode& data) {
                      Instance().EventItemSetting(data);
                  }});
}

int Bag::FindExchangeItemCount() const {
    for (auto& item : eventItemList)
        if (item.equipmentID == exchangeEquipmentID) return item.count;
    return 0;
}
void Bag::SetExchangeItemCount(int count) {
    for (auto& item : eventItemList)
        if (item.equipmentID == exchangeEquipmentID) {
            item.count = count;
            return;
        }
}
