// The wheel of summer. Won stages bring coins, with which players turn the wheel, and seven kinds of event items. These
// items and the wheel's prizes can be exchanged for costumes, and for a better form of the companion Dina.
#include "sandbox/economy/Goods.h"
#include "sandbox/events/Running.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

constexpr int wheel = 95, coin = 701, moonStone = 855, point = 856, firstEventItem = 857, eventItemKinds = 7,
              dina = 439, evolvedDina = 440, stageClearsForDina = 30;
constexpr const char *dinaClaimedKey = "wheel/dina", *moonClaimedKey = "wheel/moon";

static std::vector<Amount> AllEventItems() {
    std::vector<Amount> all;
    for (int i = 0; i < eventItemKinds; i++) all.push_back({firstEventItem + i});
    return all;
}

// --- Exchanges

struct CostumePair {
    int id, costume;
    double chance;
    bool costsPoints;
};
constexpr CostumePair pairs[] = {{951, 1104, .5, false}, {952, 933, 1, true}};
constexpr int pointsPerMoonStone = 20;

static void AddCostumePairsToEvent(Json& event, const Character&) {
    for (auto& pair : pairs) {
        Json row;
        row["PairID"] = pair.id;
        event["List"].Add(std::move(row));
    }
}

static void ExchangeCostume(ScriptCall& call, Deal& deal, int id) {
    constexpr int badRequest = -10, notWon = -161, tooFew = -160;
    auto pair = std::ranges::find(pairs, id, &CostumePair::id);
    if (pair == std::end(pairs)) call.Refuse(badRequest);
    std::vector<Amount> costs = AllEventItems();
    if (pair->costsPoints) costs = {{point, pointsPerMoonStone}};
    for (auto& cost : costs)
        if (deal.OwnedCount(cost.kind) < cost.count) call.Refuse(tooFew);
    bool won = deal.Luck(pair->chance);
    if (won) deal.GiveAll({{{pair->costume}}});
    for (auto& cost : costs) deal.Use(cost.kind, int(cost.count));
    call.answer["itemName"] = Amount{pair->costume}.Name();
    call.answer["result"]["event1Count"] = deal.OwnedCount(point);
    for (int i = 0; i < eventItemKinds; i++)
        call.answer["result"]["ex" + std::to_string(i + 1)] = deal.OwnedCount(firstEventItem + i);
    if (!won) call.answer["retCode"] = notWon;
}

static const bool runs = RunningEvent::Add(
    {.id = wheel, .type = 3, .describe = AddCostumePairsToEvent, .doAction = ExchangeCostume, .stageDrops = [] {
         std::vector<std::pair<int, double>> finds = {{coin, 1 / 3.}};
         for (int i = 0; i < eventItemKinds; i++) finds.push_back({firstEventItem + i, .1});
         return finds;
     }()});

// Takes the companion Dina, for whom the player gets her better form.
static void TakeDina(Deal& deal, Sale&) {
    constexpr int notThere = -160, inATeam = -194;
    auto& all = deal.own.companions;
    auto her = std::ranges::find_if(all, [](auto& one) { return one.kind == dina && !one.place; });
    if (her == all.end()) {
        bool isInTeam = std::ranges::count(all, dina, &OwnedCompanion::kind);
        throw Refusal{isInTeam ? inATeam : notThere};
    }
    for (auto& accessory : deal.own.accessories) {
        constexpr int wearsOne = -9797;
        if (accessory.holder == her->id) throw Refusal{wearsOne};
    }
    deal.UseUp(all, her->id);
    deal.counters[moonClaimedKey] = 1;
    deal.Changed(CompanionBag);
}
// Dina joins once, after enough won stages.
static void ClaimDina(Deal& deal, Sale&) {
    constexpr int notYet = -1001;
    if (deal.counters["clears"] < stageClearsForDina || deal.counters[dinaClaimedKey]) throw Refusal{notYet};
    deal.counters[dinaClaimedKey] = 1;
}
static const bool exchangesRegistered = Goods::Add(
    {{Good::Exchanges, 197, AllEventItems(), {{coin}}},
     {Good::Exchanges, 198, {{point, pointsPerMoonStone}}, {{moonStone}}},
     {.shelf = Good::Exchanges, .id = 199, .costs = {{moonStone}}, .gives = {{evolvedDina}}, .onBought = TakeDina},
     {.shelf = Good::Exchanges, .id = 200, .gives = {{dina}}, .onBought = ClaimDina}});

constexpr int eventTab = 14;  // of the mall
static const bool sold = Goods::Add({{.shelf = Good::Mall,
                                      .id = 322,
                                      .costs = {{Gems, 50}},
                                      .gives = {{coin, 10}},
                                      .tab = eventTab,
                                      .title = "10#Roulette Coin",
                                      .icon = "Roulette Coin",
                                      .text = "One coin, one spin of the wheel of summer."}});

FURNISH(rich) {
    Counters counters = Counters::Of(store, character);
    counters["clears"] = stageClearsForDina;
    counters.Save(store, character);
}

SCRIPT("Event/EventRouletteCheck", "eventRouletteCheck") {
    constexpr int clears = 0, dinaClaimedId = 864, moonClaimedId = 865;
    Deal deal(call);
    auto tell = [&](int id, int count) {
        Json row;
        row["ItemId"] = id;
        row["Item_Count"] = count;
        call.answer["result"].Add(std::move(row));
    };
    tell(clears, std::min(deal.counters["clears"], stageClearsForDina));
    for (int kind : {coin, point}) tell(kind, deal.OwnedCount(kind));
    for (int i = 0; i < eventItemKinds; i++) tell(firstEventItem + i, deal.OwnedCount(firstEventItem + i));
    tell(dinaClaimedId, deal.counters[dinaClaimedKey]);
    tell(moonClaimedId, deal.counters[moonClaimedKey]);
}

// --- The wheel

constexpr int gold = 9, diamonds = 0, material = 5, potions = 4;  // the game's numbers for bags
struct WheelPlace {
    int chance;  // in percent
    Amount prize;
    int bag;
};
static const std::vector<WheelPlace>& WheelPlaces() {  // in clockwise order
    constexpr int potion = 254;
    static const std::vector<WheelPlace> places = {
        {13, Clears(2), gold}, {11, {}, gold}, {20, {potion, 10}, potions}, {5, {Gems, 10}, diamonds},
        {12, Clears(2), gold}, {11, {}, gold}, {25, {point}, material},     {3, {moonStone}, material}};
    return places;
}
static std::size_t DrawWheelPlace(Deal& deal) {
    int drawn = deal.Pick(100);
    std::size_t place = 0;
    while (drawn >= WheelPlaces()[place].chance) {
        drawn -= WheelPlaces()[place].chance;
        place++;
    }
    return place;
}

// Tells the game where the wheel stops, and what the player has won. `prize.kind` 0: nothing.
static Json SpinToJson(std::size_t place, const Amount& prize) {
    constexpr int fullTurnsDegrees = 720, degreesPerPlace = 45;
    const bool hasWon = prize.kind;
    Json row;
    row["angle"] = fullTurnsDegrees + degreesPerPlace * int(place);
    row["inventoryType"] = WheelPlaces()[place].bag;
    row["equipmentName"] = hasWon ? prize.Name() : "Fail";
    row["itemCount"] = hasWon ? prize.count : 0;
    row["equipmentId"] = hasWon ? prize.ClientItemId() : 0;
    return row;
}

// Turns the wheel once or ten times.
SCRIPT("Event/EventPlayRoulette", "eventPlayRoulette") {
    constexpr int tooFewCoins = -1005, badRequest = -10;
    Deal deal(call);
    const int spins = call.Number("count");
    if (spins != 1 && spins != 10) call.Refuse(badRequest);
    if (deal.OwnedCount(coin) < spins) call.Refuse(tooFewCoins);
    Parcel prizes;
    for (int i = 0; i < spins; i++) {
        const std::size_t place = DrawWheelPlace(deal);
        const Amount prize = WheelPlaces()[place].prize.For(deal.character);
        if (prize.kind) prizes.amounts.push_back(prize);
        call.answer["list"].Add(SpinToJson(place, prize));
    }
    Mails::GiveOrSendByMail(deal, prizes, "The wheel of summer");  // a refusal would undo the turns that do not fit
    deal.Use(coin, spins);
    deal.SaveAndAnswer(MaterialBag);
}

}  // namespace sandbox
