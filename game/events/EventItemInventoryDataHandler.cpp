#include "game/events/EventItemInventoryDataHandler.h"

#include "game/core/records/AnswerFields.h"
#include "game/core/state/Account.h"
#include "game/events/EventManager.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"

using Bag = EventItemInventoryDataHandler;

Bag& Bag::Instance() {
    static auto& instance = *new Bag;
    return instance;
}

int Bag::EventItemSetting(const JSONNode& answer) {
    static constexpr AnswerField<EventItemData> fields[] = {{"Equipment_ID", &EventItemData::equipmentID},
                                                            {"Item_Count", &EventItemData::count},
                                                            {"Event Coin_Christmas", &EventItemData::itemName}};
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

Task EventServerFunction::Execute(int eventID, int eventType, int executeID,
                                  std::function<void(const JSONNode&)> action) {
    constexpr int alreadyRewarded = -1001;
    Answer answer = co_await Ask({.script = "Event/EventExecute",
                                  .root = "eventExecute",
                                  .form = {{"EventID", std::to_string(eventID)},
                                           {"EventType", std::to_string(eventType)},
                                           {"ExecuteID", std::to_string(executeID)}},
                                  .bags = InventoryDataHandler::everything,
                                  .failures = {alreadyRewarded},
                                  .take = [=](const JSONNode& data) {
                                      if (data["retCode"].AsInt() < 1) return EventError::DuplicateAttendance();
                                      if (eventType != EventManager::Attendance) return;
                                      auto days =
                                          EventManager::Instance().GetEventData<AttendenceEventDataHandler>(eventID);
                                      if (days) days->Attendence();
                                  }});
    if (action && answer.data) action(answer.data);
}

void EventServerFunction::EventError::DuplicateAttendance() {
    DynamicErrorScreen::Say("You've already been rewarded.");
}
void EventServerFunction::EventError::OverExchange() {
    DynamicErrorScreen::Say("You have exceeded the exchange limit.");
}
