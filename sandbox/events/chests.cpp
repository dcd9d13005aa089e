// The witches' chests: players draw prizes for event items, which won stages bring. There are three chests, opened one
// after the other, and each holds a fixed number of each prize. An old broom from the first one can be exchanged for a
// better one.
#include "sandbox/economy/Goods.h"
#include "sandbox/events/Running.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

constexpr int greatEvent = 96, eventItemKind = 744, broomExchangeId = 191, oldBroom = 1115, betterBroom = 1116,
              itemsPerDraw = 10;
constexpr int potionBag = 4, materialBag = 5, costumeBag = 8, money = 9, eventTab = 14;

struct ChestPrize {
    Amount content;
    int bag;  // the number by which the game knows the bag that it goes into
    int countWhenFull;
    int grade;  // 1 special, 2 rare, 3 normal
};
static const std::vector<std::vector<ChestPrize>>& Chests() {  // with 20, 40 and 60 prizes
    static const std::vector<std::vector<ChestPrize>> all = {{{{oldBroom}, costumeBag, 1, 1},
                                                              {{601, 5}, materialBag, 4, 2},
                                                              {{254, 5}, potionBag, 7, 3},
                                                              {Clears(1), money, 8, 3}},
                                                             {{{1103}, costumeBag, 1, 1},
                                                              {{Gems, 20}, 0, 4, 2},
                                                              {{602, 5}, materialBag, 10, 2},
                                                              {{254, 10}, potionBag, 12, 3},
                                                              {Clears(1), money, 13, 3}},
                                                             {{{1104}, costumeBag, 1, 1},
                                                              {{Gems, 30}, 0, 6, 2},
                                                              {{610, 20}, materialBag, 13, 2},
                                                              {{254, 10}, potionBag, 20, 3},
                                                              {Clears(1), money, 20, 3}}};
    return all;
}

// The name of the counter of how many of these prizes were drawn.
static std::string DrawnCounterKey(std::size_t chest, std::size_t prize) {
    return "chest/" + std::to_string(chest) + "/" + std::to_string(prize);
}
static int PrizesLeft(Counters& counters, std::size_t chest, std::size_t prize) {
    return Chests()[chest][prize].countWhenFull - counters[DrawnCounterKey(chest, prize)];
}
static int PrizesLeft(Counters& counters, std::size_t chest) {
    int left = 0;
    for (std::size_t prize = 0; prize < Chests()[chest].size(); prize++) left += PrizesLeft(counters, chest, prize);
    return left;
}
static bool IsLastChest(std::size_t chest) { return chest + 1 == Chests().size(); }
// Returns the first chest with prizes left. The last one is filled again when it is empty.
static std::size_t CurrentChest(Counters& counters) {
    std::size_t chest = 0;
    while (!IsLastChest(chest) && !PrizesLeft(counters, chest)) chest++;
    return chest;
}

static Json PrizeToJson(Deal& deal, std::size_t chest, std::size_t index) {
    const ChestPrize& prize = Chests()[chest][index];
    Json row;
    row["inventoryType"] = prize.bag;
    row["equipmentID"] = prize.content.ClientItemId();
    row["Equipment_Name"] = prize.content.Name();
    row["starGrade"] = 1;
    row["itemCount"] = prize.content.For(deal.character).count;
    row["maxGachaCount"] = prize.countWhenFull;
    row["gachaCount"] = PrizesLeft(deal.counters, chest, index);
    row["gradeLevel"] = prize.grade;
    return row;
}

// The price of one draw. The game could offer a choice between groups of things to pay with; here is only one.
static Json DrawPriceToJson() {
    Json cost, group = Json::Array(), price;
    cost["Equipment_Name"] = Amount{EventItems}.Name();
    cost["inventoryType"] = materialBag;
    cost["equipmentID"] = eventItemKind;
    cost["itemCount"] = itemsPerDraw;
    group.Add(std::move(cost));
    price["groupKeylist"].Add(1);
    price["group"].Add(std::move(group));
    return price;
}

// Answers with what is left in the chests that have been opened so far.
SCRIPT("ItemMall_SP/Shop/GachaPoolList", "gachaPoolList") {
    Deal deal(call);
    call.answer["totalPoolCount"] = int(Chests().size());
    for (std::size_t chest = 0; chest <= CurrentChest(deal.counters); chest++) {
        Json pool;
        pool["poolIdx"] = int(chest) + 1;
        for (std::size_t i = 0; i < Chests()[chest].size(); i++) pool["items"].Add(PrizeToJson(deal, chest, i));
        call.answer["poolList"].Add(std::move(pool));
        call.answer["needItems"].Add(DrawPriceToJson());
    }
}

// Takes one of the `left` prizes out of the chest, each with the same chance, and returns its place in the chest's
// list.
static std::size_t DrawPrize(Deal& deal, std::size_t chest, int left) {
    int drawn = deal.Pick(left);
    std::size_t prize = 0;
    while (drawn >= PrizesLeft(deal.counters, chest, prize)) {
        drawn -= PrizesLeft(deal.counters, chest, prize);
        prize++;
    }
    deal.counters[DrawnCounterKey(chest, prize)]++;
    return prize;
}

static void Refill(Counters& counters, std::size_t chest) {
    for (std::size_t prize = 0; prize < Chests()[chest].size(); prize++) counters[DrawnCounterKey(chest, prize)] = 0;
}

static Json DrawnPrizeToJson(const Amount& prize, int bag) {
    Json row;
    row["equipmentId"] = prize.ClientItemId();
    row["equipmentName"] = prize.Name();
    row["inventoryType"] = bag;
    row["itemCount"] = prize.count;
    row["starGrade"] = 1;
    return row;
}

// Draws one or ten prizes out of the open chest.
SCRIPT("ItemMall_SP/Shop/GachaPoolReward", "gachaPoolReward") {
    constexpr int tooFewEventItems = -1001, badRequest = -10;
    Deal deal(call);
    const std::size_t chest = CurrentChest(deal.counters);
    const int count = call.Number("count"), left = PrizesLeft(deal.counters, chest);
    const bool isChestOpen = call.Number("pool") == int(chest) + 1;
    if ((count != 1 && count != 10) || !isChestOpen || count > left) call.Refuse(badRequest);
    if (deal.character.eventItems < count * itemsPerDraw) call.Refuse(tooFewEventItems);
    deal.character.eventItems -= count * itemsPerDraw;
    Parcel prizes;
    for (int i = 0; i < count; i++) {
        const ChestPrize& prize = Chests()[chest][DrawPrize(deal, chest, left - i)];
        prizes.amounts.push_back(prize.content.For(deal.character));
        call.answer["returnItem"].Add(DrawnPrizeToJson(prizes.amounts.back(), prize.bag));
    }
    if (IsLastChest(chest) && count == left) Refill(deal.counters, chest);
    Mails::GiveOrSendByMail(deal, prizes, "The witches' chests");  // a refusal would undo the draws that do not fit
    deal.SaveAndAnswer();
    call.answer["stamina"] = deal.character.stamina;
}

// --- The broom

static void AddBroomOfferToEvent(Json& event, const Character&) {
    Json row;
    row["PairID"] = broomExchangeId;
    row["PairType"] = 0;
    row["EquipmentID"] = eventItemKind;
    row["ItemCount"] = 100;
    row["EquipmentName"] = Amount{EventItems}.Name();
    row["StarGrade"] = 1;
    row["ChNum"] = -1;
    row["InventoryTypeID"] = materialBag;
    event["List"].Add(std::move(row));
}
static Json OwnItemsToJson(Counters&, const Character& character) {
    Json mine;
    mine["Equipment_ID"] = eventItemKind;
    mine["ItemCount"] = character.eventItems;
    mine["Equipment_Name"] = Amount{EventItems}.Name();
    return mine;
}
static const bool runs =
    RunningEvent::Add({.id = greatEvent, .type = 4, .describe = AddBroomOfferToEvent, .progressOf = OwnItemsToJson});

static void TakeOldBroom(Deal& deal, Sale& sale) {  // only a successful try uses it up
    constexpr int notThere = -10, worn = -194;
    auto& all = deal.own.costumes;
    auto broom = std::ranges::find_if(all, [](auto& one) { return one.kind == oldBroom && !one.place; });
    if (broom == all.end()) {
        bool isWorn = std::ranges::count(all, oldBroom, &OwnedCostume::kind);
        throw Refusal{isWorn ? worn : notThere};
    }
    if (sale.won) {
        deal.UseUp(all, broom->id);
        deal.Changed(CostumeBag);
    }
}
static const bool exchangesRegistered = Goods::Add({{.shelf = Good::Exchanges,
                                                     .id = broomExchangeId,
                                                     .costs = {{EventItems, 100}},
                                                     .gives = {{betterBroom}},
                                                     .chance = .6,
                                                     .onBought = TakeOldBroom}});

static const bool sold = Goods::Add({{.shelf = Good::Mall,
                                      .id = 321,
                                      .costs = {{Gems, 50}},
                                      .gives = {{EventItems, 100}},
                                      .tab = eventTab,
                                      .title = "100#Event items",
                                      .icon = "event_item",
                                      .text = "These open the witches' chests."}});

SCRIPT("Event/EventAnimationCheck", "eventAnimationCheck") {
    Deal deal(call);
    int& seen = deal.counters["event pictures"];
    seen = std::max(seen, call.Number("check"));
    call.answer["animationCheck"] = seen;
    deal.SaveAndAnswer();
}

FURNISH(rich) { character.eventItems = 1000; }

}  // namespace sandbox
