// What all events share: who takes part in which, and their actions.
#include "sandbox/events/Running.h"

#include <algorithm>

#include "engine/text/PlayerText.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

constexpr int coin = 935;

static std::vector<RunningEvent>& All() {
    static std::vector<RunningEvent> all;
    return all;
}
bool RunningEvent::Add(RunningEvent event) {
    auto& all = All();
    all.insert(std::ranges::upper_bound(all, event.id, {}, &RunningEvent::id), std::move(event));
    return true;
}
std::vector<RunningEvent> RunningEvent::For(const Character& character) {
    std::vector<RunningEvent> on;
    for (auto& event : All())
        if (character.days >= event.firstAttendanceDay && character.days <= event.lastAttendanceDay)
            on.push_back(event);
    return on;
}

static Json EventItemsToJson(const Belongings& own, const Character& character) {
    constexpr int witchesItem = 744;
    Json bag;
    auto add = [&](int kind, int count, const std::string& name) {
        Json row;
        row["Equipment_ID"] = kind;
        row["Item_Count"] = count;
        row["Event Coin_Christmas"] = name;
        bag["items"].Add(std::move(row));
    };
    add(coin, own.OwnedCount(coin), Amount{coin}.Name());
    add(witchesItem, character.eventItems, Amount{EventItems}.Name());
    bag["retCode"] = 1;
    return bag;
}

ENTRY_PART {
    Counters counters = Counters::Of(call.store, character);
    Belongings own = Belongings::Of(call.store, character);
    if (int& old = counters["event coins"]) {  // old saves count event coins here, not in the bag
        Belongings::Add(call.store, own.materials, coin, old);
        old = 0;
        own.Save(call.store, character);
        counters.Save(call.store, character);
    }
    call.answer["EventInfoUser"] = Json::Array();
    for (auto& event : RunningEvent::For(character)) {
        Json told;
        told["Id"] = event.id;
        told["Type"] = event.type;
        told["List"] = Json::Array();
        event.tell(told, character);
        call.answer["EventInfoList"].Add(std::move(told));
        if (!event.own) continue;
        Json mine;
        mine["Id"] = event.id;
        mine["UserInfo"] = event.own(counters, character);
        call.answer["EventInfoUser"].Add(std::move(mine));
    }
    call.answer["eventItemInventory"] = EventItemsToJson(own, character);
}

SCRIPT("Event/EventItemInventory", "eventItemInventory") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    call.answer = EventItemsToJson(Belongings::Of(call.store, character), character);
}

SCRIPT("Event/EventExecute", "eventExecute") {
    constexpr int notPossible = -1;
    Deal deal(call);
    for (auto& event : RunningEvent::For(deal.character))
        if (event.id == call.Number("EventID") && event.act) {
            event.act(call, deal, call.Number("ExecuteID"));
            deal.SaveAndAnswer(MaterialBag);
            call.answer["ItemCount"] = deal.OwnedCount(coin);
            return;
        }
    call.Refuse(notPossible);
}

// --- A coupon, and a visit to the game's page

SCRIPT("Mail/renew_Input_CouponNumber", "coupon") {
    constexpr int unknownCoupon = -140;
    constexpr int couponAlreadyUsed = -139;
    constexpr int drawTicket = 854;
    constexpr const char* known = "LANTERN";  // the first letter to a new character names it
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    if (engine::ToCleanSingleLine(call.Field("couponNO")) != known) call.Refuse(unknownCoupon);
    Counters counters = Counters::Of(call.store, character);
    int& uses = counters[std::string("coupon/") + known];
    if (uses) call.Refuse(couponAlreadyUsed);
    uses = 1;
    counters.Save(call.store, character);
    Mails::Send(call.store, character,
                {.title = "Coupon", .text = "Thanks for reading your mail!", .parcel = {{Clears(2), {drawTicket}}}});
}

constexpr const char* storeVisitedKey = "store visit";
bool HasStorePageVisitGift(Counters& counters, const Character& character) {
    constexpr int fromDay = 2;
    return character.days >= fromDay && !counters[storeVisitedKey];
}
SCRIPT("Check/Check_Event_Reward", "Check_Event_Reward") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    Counters counters = Counters::Of(call.store, character);
    if (!HasStorePageVisitGift(counters, character)) call.Refuse(0);
}
SCRIPT("Check/Check_Get_Diamond", "Check_Get_Diamond") {
    Deal deal(call);
    if (!HasStorePageVisitGift(deal.counters, deal.character)) call.Refuse(0);
    deal.counters[storeVisitedKey] = 1;
    deal.Open({{{Gems, 20}}});
    deal.SaveAndAnswer();
}

}  // namespace sandbox
