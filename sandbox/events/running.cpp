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

// Old saves count event coins here. Now they lie in the bag.
static void MoveOldCoinsToBag(Store& store, const Character& character, Counters& counters, Belongings& own) {
    int& oldCoins = counters["event coins"];
    if (!oldCoins) return;
    Belongings::Add(store, own.materials, coin, oldCoins);
    oldCoins = 0;
    own.Save(store, character);
    counters.Save(store, character);
}

static Json EventToJson(const RunningEvent& event, const Character& character) {
    Json json;
    json["Id"] = event.id;
    json["Type"] = event.type;
    json["List"] = Json::Array();
    event.describe(json, character);
    return json;
}

ENTRY_PART {
    Counters counters = Counters::Of(call.store, character);
    Belongings own = Belongings::Of(call.store, character);
    MoveOldCoinsToBag(call.store, character, counters, own);
    call.answer["EventInfoUser"] = Json::Array();
    for (auto& event : RunningEvent::For(character)) {
        call.answer["EventInfoList"].Add(EventToJson(event, character));
        if (!event.progressOf) continue;
        Json progress;
        progress["Id"] = event.id;
        progress["UserInfo"] = event.progressOf(counters, character);
        call.answer["EventInfoUser"].Add(std::move(progress));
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
        if (event.id == call.Number("EventID") && event.doAction) {
            event.doAction(call, deal, call.Number("ExecuteID"));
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
    deal.GiveAll({{{Gems, 20}}});
    deal.SaveAndAnswer();
}

}  // namespace sandbox
