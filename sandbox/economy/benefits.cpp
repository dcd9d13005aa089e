#include "sandbox/economy/Benefits.h"

#include "sandbox/flow/Entry.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

struct ThresholdGift {
    int threshold;
    Amount gives;
};
enum Kind { Charged = 1, Spent, Levels };  // as requests number them
struct GiftList {
    const char *name, *threshold;
    std::vector<ThresholdGift> gifts;
};
// None grows with the level: the game learns of them only as the character enters play.
static const GiftList& Gifts(int kind) {
    constexpr int potion = 254, moonStone = 601, sunStone = 602;
    // gold as at level 5, so that claiming the gift later brings no more
    static const Amount stages = Clears(3).For({.level = 5});
    static const GiftList lists[] = {{"pointList", "point", {{100, {Gems, 50}}, {500, {moonStone, 20}}}},
                                     {"gemList", "useGem", {{100, {potion, 20}}, {1000, {sunStone, 20}}}},
                                     {"levelList",
                                      "level",
                                      {{5, stages},
                                       {10, {Gems, 50}},
                                       {20, {moonStone, 10}},
                                       {30, {Gems, 100}},
                                       {45, {Gems, 100}},
                                       {60, {Gems, 100}},
                                       {75, {Gems, 100}},
                                       {90, {Gems, 100}},
                                       {110, {Gems, 100}}}}};
    return lists[kind - 1];
}
static int CurrentProgress(Counters& counters, const Character& character, int kind) {
    if (kind == Charged) return counters["charged"];
    if (kind == Spent) return counters["gems used"];
    return character.level;
}
static std::string GiftKey(const char* list, int number) {
    return "gift/" + std::string(list) + "/" + std::to_string(number);
}
enum FirstChargeGift { NoGift, GiftWaits, GiftClaimed };
static int FirstChargeGiftState(Counters& counters) {
    if (counters["gift/first"]) return GiftClaimed;
    return counters["charged"] ? GiftWaits : NoGift;
}

Json ClaimableGiftsToJson(Counters& counters, const Character& character) {
    auto canClaimOne = [&](int kind) {  // 1 if a gift of this kind can be claimed, else 0
        auto& list = Gifts(kind);
        for (int i = 0; i < int(list.gifts.size()); i++)
            if (CurrentProgress(counters, character, kind) >= list.gifts[std::size_t(i)].threshold &&
                !counters[GiftKey(list.name, i + 1)])
                return 1;
        return 0;
    };
    Json check;
    check["first"] = FirstChargeGiftState(counters) == GiftWaits ? 1 : 0;
    check["iap"] = canClaimOne(Charged);
    check["dia"] = canClaimOne(Spent);
    check["level"] = canClaimOne(Levels);
    return check;
}

static int BagTypeOf(const Amount& amount) {  // returns the number that these answers use for the bag
    constexpr int diamonds = 0;
    constexpr int gold = 6;
    constexpr int potion = 4;
    constexpr int material = 5;
    return amount.kind == Gems           ? diamonds
           : amount.Bag() == PotionBag   ? potion
           : amount.Bag() == MaterialBag ? material
                                         : gold;
}

static std::string About(const Amount& amount) {
    auto* material = Catalogue::Find(Catalogue::Materials(), amount.kind);
    return material ? material->description : "";
}

constexpr int firstIronPiece = 41, ironPieces = 5;  // the gift for paying for the first time

static Json GiftToJson(const Amount& gift) {
    Json item;
    item["itemID"] = gift.ClientItemId();
    item["itemType"] = BagTypeOf(gift);
    item["itemName"] = gift.Name();
    item["itemAmount"] = gift.count;
    item["starGrade"] = 1;
    item["comment"] = About(gift);
    return item;
}
static Json GiftListToJson(const GiftList& list, Counters& counters) {
    Json rows = Json::Array();
    int number = 0;
    for (auto& gift : list.gifts) {
        number++;
        Json row;
        row[list.threshold] = gift.threshold;
        row["check"] = counters[GiftKey(list.name, number)];
        row["items"].Add(GiftToJson(gift.gives));
        rows.Add(std::move(row));
    }
    return rows;
}
static Json IronPiecesToJson() {
    constexpr double strongestHit = 1.4;  // compared with the weakest one
    Json rows = Json::Array();
    for (int i = 0; i < ironPieces; i++) {
        auto& piece = *Catalogue::Find(Catalogue::Pieces(), firstIronPiece + i);
        Json row;
        row["Equipment_Type_ID"] = piece.place;
        row["stat1"] = piece.strength;
        row["stat2"] = piece.strength * strongestHit;
        rows.Add(std::move(row));
    }
    return rows;
}

static Json ProgressToJson(Counters& counters, const Character& character) {
    Json progress;
    progress["point"] = counters["charged"];
    progress["level"] = character.level;
    progress["first_rewardCheck"] = FirstChargeGiftState(counters);
    progress["used_Gem"] = counters["gems used"];
    return progress;
}

ENTRY_PART {
    Counters counters = Counters::Of(call.store, character);
    Json point = ProgressToJson(counters, character);
    point["retCode"] = 0;  // the game reads the lists only if this is 0
    point["rewardTotalCheck"] = 0;
    point["total_price"] = counters["charged"];
    for (int kind : {Charged, Spent, Levels}) {
        auto& list = Gifts(kind);
        point[list.name] = GiftListToJson(list, counters);
    }
    point["firstList"] = IronPiecesToJson();
    call.answer["getPoint"] = std::move(point);
}

SCRIPT("ItemMall_SP/Point/getPoint", "getPoint") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    Counters counters = Counters::Of(call.store, character);
    call.answer = ProgressToJson(counters, character);
}

static void AnswerWithCurrencies(ScriptCall& call, Deal& deal) {
    call.answer["stamina"] = deal.character.stamina;
    call.answer["gold"] = deal.character.gold;
    call.answer["gem"] = deal.character.gems;
    call.answer["point"] = deal.counters["charged"];
    call.answer["pointCheck"] = ClaimableGiftsToJson(deal.counters, deal.character);
}

// Gives one of the gifts for money paid, diamonds spent or levels reached.
SCRIPT("ItemMall_SP/Point/accumulation_Reward", "accumulation_Reward") {
    constexpr int badRequest = -10, tooEarly = -200, alreadyClaimed = -201;
    Deal deal(call);
    int kind = call.Number("rewardType"), number = call.Number("rewardIdx");
    if (kind < Charged || kind > Levels || number < 1 || number > int(Gifts(kind).gifts.size()))
        call.Refuse(badRequest);
    auto& gift = Gifts(kind).gifts[std::size_t(number - 1)];
    std::string key = GiftKey(Gifts(kind).name, number);
    if (deal.counters[key]) call.Refuse(alreadyClaimed);
    if (CurrentProgress(deal.counters, deal.character, kind) < gift.threshold) call.Refuse(tooEarly);
    deal.counters[key] = 1;
    deal.GiveAll({{gift.gives}});
    deal.SaveAndAnswer();
    AnswerWithCurrencies(call, deal);
}

SCRIPT("ItemMall_SP/Point/first_Reward", "first_Reward") {
    constexpr int notYet = -200;
    Deal deal(call);
    if (FirstChargeGiftState(deal.counters) != GiftWaits) call.Refuse(notYet);
    Parcel suit;
    for (int i = 0; i < ironPieces; i++) suit.amounts.push_back({firstIronPiece + i});
    deal.GiveAll(suit);
    deal.counters["gift/first"] = 1;
    deal.SaveAndAnswer();
    AnswerWithCurrencies(call, deal);
    call.answer["first_rewardCheck"] = FirstChargeGiftState(deal.counters);
}

}  // namespace sandbox
