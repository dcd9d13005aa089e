#include "game/events/EventServerFunction.h"

#include "game/events/EventManager.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"

Task EventServerFunction::Execute(int eventID, int eventType, int executeID,
                                  std::function<void(const JSONNode&)> action) {
    constexpr int alreadyRewarded = -1001;
    Answer answer = co_await Ask({.script = "Event/EventExecute",
                                  .root = "eventExecute",
                                  .form = {{"EventID", std::to_string(eventID)},
                                           {"EventType", std::to_string(eventType)},
                                           {"ExecuteID", std::to_string(executeID)}},
                                  .bags = InventoryDataHandler::everything,
                                  .failedAttemptCodes = {alreadyRewarded},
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
