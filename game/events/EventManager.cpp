#include "game/events/EventManager.h"

#include "game/core/runtime/StateResets.h"
#include "game/core/state/Alarms.h"
#include "game/events/EventItemInventoryDataHandler.h"
#include "game/events/EventScreens.h"
#include "game/events/wheel/RouletteEventManager.h"
#include "game/net/CharacterData.h"
#include "game/social/daily/DailyRewardsScreen.h"

EventManager& EventManager::Instance() {
    static auto& instance = *new EventManager;
    return instance;
}

void EventManager::Clear() {
    NeedEventButtonCount = 0;
    OnEventNPC = false;
    eventIDList.clear();
    eventdata.Clear();
}

void EventManager::SetEventData(const JSONNode& infos, const JSONNode& users, const JSONNode& buttons) {
    eventIDList.clear();
    eventTypeList.clear();
    DailyRewardsScreen::onBackAction.clear();  // each attendance event adds its own again
    // `users` and `buttons` leave out events, but have the order of `infos`.
    int nextUser = 0, nextButton = 0;
    for (int i = 0; i < infos.Count(); i++) {
        JSONNode info = infos[i], user = JSONNode::Parse("{}"), areas;
        int id = info["Id"].AsInt();
        if (nextUser < users.Count() && users[nextUser]["Id"].AsInt() == id) {
            user = users[nextUser];
            nextUser++;
        }
        if (nextButton < buttons.Count() && buttons[nextButton]["eventId"].AsInt() == id) {
            areas = buttons[nextButton]["buttonId"];
            nextButton++;
        }
        CreateEventDataHandler(info, user, areas);
    }
}

static std::shared_ptr<AbstaractEventDataHandler> MakeHandler(int type) {  // null if events of this type need none
    if (type == EventManager::Attendance) return std::make_shared<AttendenceEventDataHandler>();
    if (type == EventManager::ItemExchange) return std::make_shared<ItemExchangeEventDataHandler>();
    if (type == EventManager::HolidayIcon) return std::make_shared<HolidayIconEventDataHandler>();
    return nullptr;
}

void EventManager::CreateEventDataHandler(const JSONNode& info, const JSONNode& user, const JSONNode& buttons) {
    const int id = info["Id"].AsInt(), type = info["Type"].AsInt();
    if (auto handler = MakeHandler(type)) {
        handler->Init(info, user);
        eventdata.Set(id, handler);
    }
    if (type == MegaEvent) MegaEventDataHandler().Init(info, user);  // it fills only static lists
    if (type == Roulette) {
        RouletteEventManager::eventID = id;
        RouletteEventManager::EventDataSetting(info["List"]);
    }
    const bool hasButtons = !buttons.IsMissing() && !buttons.IsNull();
    if (type == Banner && hasButtons) SetEventButton(id, buttons);
    ShowStampsAfterDailyRewards(id);
    ListEvent(id, type);
}

void EventManager::ShowStampsAfterDailyRewards(int id) {
    auto attendance = GetEventData<AttendenceEventDataHandler>(id);
    const bool hasStamps = attendance && attendance->TodayAttendence;
    if (hasStamps) DailyRewardsScreen::onBackAction.push_back([id] { AttendenceEventScreen::OpenAttendenceEvent(id); });
}

void EventManager::ListEvent(int id, int type) {
    const bool isBehindEventButton = type == ItemExchange || type == Roulette || type == MegaEvent;
    if (isBehindEventButton) NeedEventButtonCount++;
    const bool isListed = isBehindEventButton || type == Banner || type == Survey;
    if (!isListed) return;
    eventIDList.Add(id);
    eventTypeList.Add(type);
}

void EventManager::SetEventButton(int id, const JSONNode& buttons) {
    List<EventButton>& areas = eventButtonList[id];
    areas.clear();
    for (int i = 0; i < buttons.Count(); i++) {
        auto number = [&](const char* key) { return float(buttons[i][key].AsInt()); };
        areas.Add({buttons[i]["url"].AsText(), number("x"), number("y"), number("width"), number("height")});
    }
}

// --- What the server sends when a character enters play

static const bool coinsResetRegistered =
    ResetOnCharacterChange([] { EventItemInventoryDataHandler::Instance().Clear(); });

CHARACTER_SECTION(EventInfoList) {
    EventManager::Instance().Clear();
    if (section.Count() > 0) {
        EventManager::Instance().SetEventData(section, all["EventInfoUser"], all["EventBannerInfo"]);
        EventItemInventoryDataHandler::Instance().EventItemSetting(all["eventItemInventory"]);
    }
    GameInformation::IsHadBenefits = false;  // the village shows the button for benefits again
}

CHARACTER_SECTION(surveyInfo) {
    auto& answers = EventManager::Instance().surveyAnswerList;
    answers.Clear();
    for (int i = 0; section.kind() == JSONNode::Kind::Array && i < section.Count(); i++)
        if (int id = section[i]["id"].AsInt(); !answers.Contains(id))
            answers.Add(id, section[i]["category"].ToString());
}
