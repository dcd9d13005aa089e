// The events that are on in this world: coins for each day of attendance, and what they buy.
#include "engine/core/ClassInfo.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

constexpr int attendance = 1, exchange = 2;  // kinds of events
constexpr int attendanceEvent = 93, exchangeEvent = 94;
constexpr int coin = 870, potionBag = 4, materialBag = 5;
constexpr const char* coins = "event coins";

constexpr int dayCoins[] = {5, 5, 8, 8, 12, 12, 20};
struct Exchange {
    int pair, cost, kind, count, bag, limit;
};
constexpr Exchange exchanges[] = {{1, 3, 253, 10, potionBag, 20},
                                  {2, 3, 257, 10, potionBag, 20},
                                  {3, 8, 601, 5, materialBag, 5},
                                  {4, 25, 511, 1, materialBag, 2}};

static std::string NameOf(int kind) {
    if (auto* potion = Catalogue::Find(Catalogue::Potions(), kind)) return potion->name;
    if (auto* material = Catalogue::Find(Catalogue::Materials(), kind)) return material->name;
    return "Event Coin";
}
static std::string Key(const char* what, int number) { return std::string(what) + std::to_string(number); }

// A day can be had once as many days of attendance have passed.
static int DayState(Counters& counters, const Character& character, int day) {
    return counters[Key("event day ", day)] ? 2 : day <= character.days ? 1 : 0;
}

static Json TellAttendance() {
    Json event, list = Json::Array();
    event["Id"] = attendanceEvent, event["Type"] = attendance;
    event["Info"]["screenName"] = "AttendenceEventPanel", event["Info"]["Date"] = int(std::size(dayCoins));
    for (int day = 1; day <= int(std::size(dayCoins)); day++) {
        Json row;
        row["Equipment_Name"] = NameOf(coin), row["Day"] = day, row["Inventory_Type_ID"] = materialBag;
        row["Equipment_Type_ID"] = 0, row["RewardType"] = 9, row["RewardEquipmentID"] = coin;
        row["RewardStarGrade"] = 1, row["Quantity"] = dayCoins[day - 1];
        list.Add(std::move(row));
    }
    event["List"] = std::move(list);
    return event;
}
static Json TellExchange() {
    Json event, list = Json::Array();
    event["Id"] = exchangeEvent, event["Type"] = exchange;
    event["Info"]["screenName"] = "ItemExchangeEventPanel";
    for (auto& offer : exchanges)
        for (bool output : {false, true}) {
            Json row;
            int kind = output ? offer.kind : coin;
            row["PairID"] = offer.pair, row["PairType"] = output ? 1 : 0, row["ChNum"] = -1, row["EquipmentID"] = kind;
            row["EquipmentName"] = NameOf(kind), row["StarGrade"] = 1, row["InventoryTypeID"] = offer.bag;
            row["ItemCount"] = output ? offer.count : offer.cost;
            list.Add(std::move(row));
        }
    event["List"] = std::move(list);
    return event;
}

static Json TellCoins(Counters& counters) {
    Json bag, row;
    row["Equipment_ID"] = coin, row["Item_Count"] = counters[coins], row["Event Coin_Christmas"] = NameOf(coin);
    bag["retCode"] = 1, bag["items"].Add(std::move(row));
    return bag;
}

ENTRY_PART {
    Counters counters = Counters::Of(call.store, character);
    call.answer["EventInfoList"].Add(TellAttendance());
    call.answer["EventInfoList"].Add(TellExchange());
    Json days, bought;
    days["Id"] = attendanceEvent, bought["Id"] = exchangeEvent;
    for (int day = 1; day <= int(std::size(dayCoins)); day++) {
        Json row;
        row["CanReward"] = DayState(counters, character, day);
        days["UserInfo"].Add(std::move(row));
    }
    for (auto& offer : exchanges) {
        Json row;
        row["PairID"] = offer.pair, row["LimitBuy"] = offer.limit;
        row["buyCount"] = counters[Key("event pair ", offer.pair)];
        bought["UserInfo"].Add(std::move(row));
    }
    call.answer["EventInfoUser"].Add(std::move(days));
    call.answer["EventInfoUser"].Add(std::move(bought));
    call.answer["EventBannerInfo"] = Json::Array();
    call.answer["eventItemInventory"] = TellCoins(counters);
}

SCRIPT("Event/EventItemInventory", "eventItemInventory") {
    Counters counters = Counters::Of(call.store, Players::Playing(call, Players::Of(call)));
    call.answer = TellCoins(counters);
}

SCRIPT("Mail/renew_Input_CouponNumber", "coupon") {  // this world gives none away
    constexpr int wrongNumber = -140;
    call.Refuse(wrongNumber);
}

SCRIPT("Event/EventExecute", "eventExecute") {
    constexpr int alreadyRewarded = -1001, notPossible = -1, tooFewCoins = -160;
    Character character = Players::Playing(call, Players::Of(call));
    Counters counters = Counters::Of(call.store, character);
    int event = call.Number("EventID"), what = call.Number("ExecuteID");
    if (event == attendanceEvent && what >= 1 && what <= int(std::size(dayCoins))) {
        int state = DayState(counters, character, what);
        if (state != 1) call.Refuse(state ? alreadyRewarded : notPossible);
        counters[Key("event day ", what)] = 1;
        counters[coins] += dayCoins[what - 1];
    } else {
        auto* offer = std::find_if(std::begin(exchanges), std::end(exchanges),
                                   [&](const Exchange& other) { return other.pair == what; });
        if (event != exchangeEvent || offer == std::end(exchanges)) call.Refuse(notPossible);
        if (counters[Key("event pair ", what)] >= offer->limit) call.Refuse(notPossible);
        if (counters[coins] < offer->cost) call.Refuse(tooFewCoins);
        call.answer["buyCount"] = ++counters[Key("event pair ", what)];
        counters[coins] -= offer->cost;
        Belongings belongings = Belongings::Of(call.store, character);
        Belongings::Add(call.store, offer->bag == potionBag ? belongings.potions : belongings.materials, offer->kind,
                        offer->count);
        belongings.Save(call.store, character);
    }
    counters.Save(call.store, character);
    call.answer["ItemCount"] = counters[coins], call.answer["eventCheck"] = 0;
}

}  // namespace sandbox
