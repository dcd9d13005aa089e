// The fair: players get coins for each day of attendance, and exchange them for things. Both begin anew after seven
// days of attendance.
#include "sandbox/events/Running.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

constexpr int coin = 935, potionBag = 4, materialBag = 5, costumeBag = 8, alreadyRewarded = -1001, notPossible = -1,
              tooFewCoins = -160;
constexpr int coinsPerDay[] = {5, 5, 8, 8, 12, 12, 20}, week = int(std::size(coinsPerDay));

static int AttendanceWeek(const Character& character) { return std::max(0, character.days - 1) / week; }

// --- Coins for attendance

static std::string DayKey(const Character& character, int day) {
    return "event day " + std::to_string(AttendanceWeek(character) * week + day);
}
enum DayState { NotReached, Claimable, Claimed };  // as the game knows them
static DayState StateOf(Counters& counters, const Character& character, int day) {
    if (counters[DayKey(character, day)]) return Claimed;
    return AttendanceWeek(character) * week + day <= character.days ? Claimable : NotReached;
}

static void AddAttendanceDaysToEvent(Json& event, const Character&) {
    event["Info"]["screenName"] = "AttendenceEventPanel";
    event["Info"]["Date"] = week;
    for (int day = 1; day <= week; day++) {
        Json row;
        row["Equipment_Name"] = Amount{coin}.Name();
        row["Day"] = day;
        row["Inventory_Type_ID"] = materialBag;
        row["Equipment_Type_ID"] = 0;
        row["RewardType"] = 9;
        row["RewardEquipmentID"] = coin;
        row["RewardStarGrade"] = 1;
        row["Quantity"] = coinsPerDay[day - 1];
        event["List"].Add(std::move(row));
    }
}
static Json OwnDaysToJson(Counters& counters, const Character& character) {
    Json days = Json::Array();
    for (int day = 1; day <= week; day++) {
        Json row;
        row["CanReward"] = int(StateOf(counters, character, day));
        days.Add(std::move(row));
    }
    return days;
}
bool HasAttendanceEventGift(Counters& counters, const Character& character) {
    for (int day = 1; day <= week; day++)
        if (StateOf(counters, character, day) == Claimable) return true;
    return false;
}
static void ClaimDay(ScriptCall& call, Deal& deal, int day) {
    if (day < 1 || day > week) call.Refuse(notPossible);
    DayState state = StateOf(deal.counters, deal.character, day);
    if (state == Claimed) call.Refuse(alreadyRewarded);
    if (state == NotReached) call.Refuse(notPossible);
    deal.counters[DayKey(deal.character, day)] = 1;
    deal.GiveAll({{{coin, coinsPerDay[day - 1]}}});
    call.answer["eventCheck"] = HasAttendanceEventGift(deal.counters, deal.character) ? 1 : 0;
}

// --- Exchanges for coins

struct FairOffer {
    int pair, cost, kind, count, bag, limit;
};
constexpr FairOffer exchanges[] = {{1, 3, 253, 10, potionBag, 20},  {2, 3, 257, 10, potionBag, 20},
                                   {3, 8, 601, 5, materialBag, 5},  {4, 25, 511, 1, materialBag, 2},
                                   {5, 60, 1121, 1, costumeBag, 1}, {6, 60, 1122, 1, costumeBag, 1},
                                   {7, 60, 1123, 1, costumeBag, 1}, {8, 30, 1131, 1, costumeBag, 1},
                                   {9, 30, 1132, 1, costumeBag, 1}, {10, 70, 1151, 1, costumeBag, 1}};

static std::string ExchangeKey(const Character& character, int pair) {
    return "event pair " + std::to_string(AttendanceWeek(character)) + "/" + std::to_string(pair);
}

static void AddExchangesToEvent(Json& event, const Character&) {
    event["Info"]["screenName"] = "ItemExchangeEventPanel";
    enum Side { Price, Goods };  // each exchange has a row for what it costs, and one for what it gives
    auto add = [&](const FairOffer& offer, Side side, int kind, int count, int bag) {
        Json row;
        row["PairID"] = offer.pair;
        row["PairType"] = int(side);
        row["ChNum"] = -1;
        row["EquipmentID"] = kind;
        row["EquipmentName"] = Amount{kind}.Name();
        row["StarGrade"] = 1;
        row["InventoryTypeID"] = bag;
        row["ItemCount"] = count;
        event["List"].Add(std::move(row));
    };
    for (auto& offer : exchanges) {
        add(offer, Price, coin, offer.cost, materialBag);
        add(offer, Goods, offer.kind, offer.count, offer.bag);
    }
}
static Json OwnExchangesToJson(Counters& counters, const Character& character) {
    Json bought = Json::Array();
    for (auto& offer : exchanges) {
        Json row;
        row["PairID"] = offer.pair;
        row["LimitBuy"] = offer.limit;
        row["buyCount"] = counters[ExchangeKey(character, offer.pair)];
        bought.Add(std::move(row));
    }
    return bought;
}
static void Buy(ScriptCall& call, Deal& deal, int pair) {
    auto offer = std::ranges::find(exchanges, pair, &FairOffer::pair);
    if (offer == std::end(exchanges)) call.Refuse(notPossible);
    int& bought = deal.counters[ExchangeKey(deal.character, pair)];
    if (bought >= offer->limit) call.Refuse(notPossible);
    if (deal.OwnedCount(coin) < offer->cost) call.Refuse(tooFewCoins);
    bought++;
    call.answer["buyCount"] = bought;
    deal.GiveAll({{{offer->kind, offer->count}}});
    deal.Use(coin, offer->cost);
    call.answer["eventCheck"] = HasAttendanceEventGift(deal.counters, deal.character) ? 1 : 0;
}

static const bool runs =
    RunningEvent::Add({.id = 93,
                       .type = 1,
                       .describe = AddAttendanceDaysToEvent,
                       .progressOf = OwnDaysToJson,
                       .doAction = ClaimDay}) &&
    RunningEvent::Add(
        {.id = 94, .type = 2, .describe = AddExchangesToEvent, .progressOf = OwnExchangesToJson, .doAction = Buy});

}  // namespace sandbox
