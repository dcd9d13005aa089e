// The wheel of summer: coins and seven small things lie in won stages. The wheel takes coins; the things, and points
// that it gives, are exchanged for costumes and for Dina.
#include "sandbox/economy/Goods.h"
#include "sandbox/events/Running.h"
#include "sandbox/flow/Residents.h"

namespace sandbox {

constexpr int wheel = 95, coin = 701, moonStone = 855, point = 856, firstThing = 857, things = 7, dina = 439,
              dinaOfMoon = 440, clearsForDina = 30;
constexpr const char *hadDina = "wheel/dina", *hadMoon = "wheel/moon";

static std::vector<Amount> SevenThings() {
    std::vector<Amount> all;
    for (int i = 0; i < things; i++) all.push_back({firstThing + i});
    return all;
}

// --- Exchanges

struct CostumePair {
    int id, costume;
    double chance;
};
constexpr CostumePair pairs[] = {{951, 1104, .5}, {952, 933, 1}};  // the second one takes points
constexpr int pointsForOne = 20;

static void TellPairs(Json& event, const Character&) {
    for (auto& pair : pairs) {
        Json row;
        row["PairID"] = pair.id;
        event["List"].Add(std::move(row));
    }
}

static void ExchangeCostume(ScriptCall& call, Deal& deal, int id) {
    constexpr int wrong = -10, notWon = -161, tooFew = -160;
    auto pair = std::ranges::find(pairs, id, &CostumePair::id);
    if (pair == std::end(pairs)) call.Refuse(wrong);
    std::vector<Amount> costs = pair == pairs ? SevenThings() : std::vector<Amount>{{point, pointsForOne}};
    for (auto& cost : costs)
        if (deal.Held(cost.kind) < cost.count) call.Refuse(tooFew);
    bool won = deal.Luck(pair->chance);
    if (won) deal.Open({{{pair->costume}}});
    for (auto& cost : costs) deal.Use(cost.kind, int(cost.count));
    call.answer["itemName"] = Amount{pair->costume}.Name();
    call.answer["result"]["event1Count"] = deal.Held(point);
    for (int i = 0; i < things; i++) call.answer["result"]["ex" + std::to_string(i + 1)] = deal.Held(firstThing + i);
    if (!won) call.answer["retCode"] = notWon;
}

static const bool runs =
    RunningEvent::Add({.id = wheel, .type = 3, .tell = TellPairs, .act = ExchangeCostume, .finds = [] {
                           std::vector<std::pair<int, double>> finds = {{coin, 1 / 3.}};
                           for (int i = 0; i < things; i++) finds.push_back({firstThing + i, .1});
                           return finds;
                       }()});

static void Evolve(Deal& deal, Sale&) {
    constexpr int notThere = -160, inATeam = -194;
    auto& all = deal.own.companions;
    auto her = std::ranges::find_if(all, [](auto& one) { return one.kind == dina && !one.place; });
    if (her == all.end())
        throw Refusal{std::ranges::find(all, dina, &OwnedCompanion::kind) == all.end() ? notThere : inATeam};
    for (auto& accessory : deal.own.accessories) {
        constexpr int wearsOne = -9797;
        if (accessory.holder == her->id) throw Refusal{wearsOne};
    }
    deal.UseUp(all, her->id);
    deal.counters[hadMoon] = 1, deal.Changed(CompanionBag);
}
static void Join(Deal& deal, Sale&) {
    constexpr int notYet = -1001;
    if (deal.counters["clears"] < clearsForDina || deal.counters[hadDina]++) throw Refusal{notYet};
}
static const bool exchanged =
    Goods::Add({{Good::Exchanges, 197, SevenThings(), {{coin}}},
                {Good::Exchanges, 198, {{point, pointsForOne}}, {{moonStone}}},
                {.shelf = Good::Exchanges, .id = 199, .costs = {{moonStone}}, .gives = {{dinaOfMoon}}, .more = Evolve},
                {.shelf = Good::Exchanges, .id = 200, .gives = {{dina}}, .more = Join}});

static const bool sold = Goods::Add({{.shelf = Good::Mall,
                                      .id = 322,
                                      .costs = {{Gems, 50}},
                                      .gives = {{coin, 10}},
                                      .tab = 14,
                                      .title = "10#Roulette Coin",
                                      .icon = "Roulette Coin",
                                      .text = "Each turns the wheel of summer once."}});

FURNISH(rich) {
    Counters counters = Counters::Of(store, character);
    counters["clears"] = clearsForDina;
    counters.Save(store, character);
}

SCRIPT("Event/EventRouletteCheck", "eventRouletteCheck") {
    constexpr int clears = 0, hasDina = 864, hasMoon = 865;
    Deal deal(call);
    auto tell = [&](int id, int count) {
        Json row;
        row["ItemId"] = id, row["Item_Count"] = count;
        call.answer["result"].Add(std::move(row));
    };
    tell(clears, std::min(deal.counters["clears"], clearsForDina));
    for (int kind : {coin, point}) tell(kind, deal.Held(kind));
    for (int i = 0; i < things; i++) tell(firstThing + i, deal.Held(firstThing + i));
    tell(hasDina, deal.counters[hadDina]), tell(hasMoon, deal.counters[hadMoon]);
}

// --- The wheel

SCRIPT("Event/EventPlayRoulette", "eventPlayRoulette") {
    constexpr int tooFewCoins = -1005, wrong = -10, whole = 100, fewTurns = 720, aPlace = 45;
    constexpr int potion = 254, gold = 9, diamonds = 0, material = 5, potions = 4;
    struct Place {  // clockwise
        int chance;
        Amount prize;
        int type;
    };
    static const Place places[] = {
        {13, Clears(2), gold}, {11, {}, gold}, {20, {potion, 10}, potions}, {5, {Gems, 10}, diamonds},
        {12, Clears(2), gold}, {11, {}, gold}, {25, {point}, material},     {3, {moonStone}, material}};
    Deal deal(call);
    int plays = call.Number("count");
    if (plays != 1 && plays != 10) call.Refuse(wrong);
    if (deal.Held(coin) < plays) call.Refuse(tooFewCoins);
    Parcel prizes;
    for (int i = 0; i < plays; i++) {
        int drawn = deal.Pick(whole), place = 0;
        while (drawn >= places[place].chance) drawn -= places[place++].chance;
        Amount prize = places[place].prize.For(deal.character);
        if (prize.kind) prizes.amounts.push_back(prize);
        Json row;
        row["angle"] = fewTurns + aPlace * place, row["inventoryType"] = places[place].type;
        row["equipmentName"] = prize.kind ? prize.Name() : "Fail", row["itemCount"] = prize.kind ? prize.count : 0;
        row["equipmentId"] = prize.kind ? prize.TellsAs() : 0;
        call.answer["list"].Add(std::move(row));
    }
    deal.Open(prizes);
    deal.Use(coin, plays);
    deal.Tell(MaterialBag);
}

}  // namespace sandbox
