// Packs and costumes that are sold for money.
#include "engine/core/ClassInfo.h"
#include "engine/data/Digest.h"
#include "engine/data/Format.h"
#include "sandbox/battle/Buffs.h"
#include "sandbox/core/Month.h"
#include "sandbox/economy/Benefits.h"
#include "sandbox/economy/Billing.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

constexpr const char* productIdPrefix = "kelvarune.";

struct Pack {
    const char *id, *picture, *text = "";
    int price = 0;
    std::vector<Amount> gives{};
    int maxPurchases = 99;
    int buff = 0;            // the id of a buff that lasts 30 days or an hour of play; 0: none
    const char* after = "";  // the pack that must be bought first; "": none
    const char* list = "";   // the list of packs for a limited time that it belongs to; "": an ordinary pack
};
constexpr int potion = 254, manaPotion = 258, moonStone = 601, sunStone = 602, shield = 310, snack = 641, scroll = 651,
              ironOre = 357, breakthrough = 798, additional = 692;
constexpr double secondsPerHour = 3600, secondsPerMonth = 30 * 24 * 3600.;

// The game finds out from words in the ids in which panel it offers a pack.
static const std::vector<Pack>& Packs() {
    static const std::vector<Pack> all = {
        {.id = "gem.120", .picture = "120 Dia", .price = 2, .gives = {{Gems, 120}}},
        {.id = "gem.1200", .picture = "1200 Dia", .price = 15, .gives = {{Gems, 1200}}},
        {.id = "pack.traveller",
         .picture = "Traveller's pack",
         .text = "For the road.",
         .price = 5,
         .gives = {{potion, 50}, {manaPotion, 50}, {Gems, 100}},
         .maxPurchases = 5},
        {.id = "pack.smith",
         .picture = "Smith's pack",
         .text = "Iron Ore, Shields and Moon Stones.",
         .price = 9,
         .gives = {{ironOre, 100}, {shield, 10}, {moonStone, 30}},
         .maxPurchases = 5},
        {.id = "sp.stepupgem.1", .picture = "First diamonds", .price = 1, .gives = {{Gems, 100}}, .maxPurchases = 1},
        {.id = "sp.stepupgem.2",
         .picture = "More diamonds",
         .price = 3,
         .gives = {{Gems, 400}},
         .maxPurchases = 1,
         .after = "sp.stepupgem.1"},
        {.id = "special.30days.forest",
         .picture = "Triple speed",
         .text = "Stages at triple speed for 30 days.",
         .price = 5,
         .buff = 701},
        {.id = "special.30days.mine",
         .picture = "Double digging",
         .text = "Mine and jungle at double speed for 30 days.",
         .price = 4,
         .buff = 702},
        // `OpenDungeonsAgain` adds the runs that these two promise.
        {.id = "cooperative.1",
         .picture = "cooperative01",
         .text = "One more run today in each of 3 party dungeons.",
         .price = 3,
         .gives = {{Gems, 50}},
         .maxPurchases = 1},
        {.id = "cooperative.2",
         .picture = "cooperative02",
         .text = "One more run today in each of 3 party dungeons.",
         .price = 4,
         .gives = {{Gems, 80}},
         .maxPurchases = 1,
         .after = "cooperative.1"},
        {.id = "buff.gold",
         .picture = "Golden hour",
         .text = "Gold +50% for an hour of play.",
         .price = 1,
         .buff = 350},
        {.id = "buff.experience",
         .picture = "Wise hour",
         .text = "Experience +50% for an hour of play.",
         .price = 1,
         .buff = 351},
        {.id = "stepup.1", .picture = "First step", .price = 2, .gives = {{Gems, 60}, {scroll, 2}}, .maxPurchases = 1},
        {.id = "stepup.2",
         .picture = "Second step",
         .price = 4,
         .gives = {{Gems, 150}, {scroll, 4}},
         .maxPurchases = 1,
         .after = "stepup.1"},
        {.id = "stepup2.1",
         .picture = "First step up",
         .price = 2,
         .gives = {{Gems, 60}, {snack, 50}},
         .maxPurchases = 1},
        {.id = "stepup2.2",
         .picture = "Second step up",
         .price = 4,
         .gives = {{Gems, 150}, {snack, 100}},
         .maxPurchases = 1,
         .after = "stepup2.1"},
        {.id = "term.stones",
         .picture = "Box of stones",
         .text = "Moon, sun, and something for the smith.",
         .price = 6,
         .gives = {{moonStone, 50}, {sunStone, 20}, {additional, 10}},
         .maxPurchases = 3,
         .list = "fixedTermList"},
        {.id = "daily.potions",
         .picture = "Potions of the day",
         .price = 1,
         .gives = {{potion, 30}, {manaPotion, 30}},
         .maxPurchases = 1,
         .list = "dailyList"},
        {.id = "class.sword",
         .picture = "Swordsman's pack",
         .price = 7,
         .gives = {{breakthrough, 10}, {shield, 10}},
         .maxPurchases = 1,
         .list = "classPackage"},
        {.id = "everyday.gems",
         .picture = "Diamonds for each day",
         .price = 4,
         .gives = {{Gems, 300}},
         .maxPurchases = 1,
         .list = "everydayPackage"},
        {.id = "event.fair",
         .picture = "Pack of the fair",
         .price = 5,
         .gives = {{Gems, 150}, {snack, 100}},
         .maxPurchases = 2,
         .list = "eventList"}};
    return all;
}

struct CostumeSet {
    const char* id;
    int price;
    bool isRecommended;
    std::vector<int> kinds;  // the costumes' numbers in the catalogue
};
static const std::vector<CostumeSet>& CostumeSets() {
    static const std::vector<CostumeSet> all = {{"festival.set", 12, true, {1101, 1102}},
                                                {"angel.set", 14, false, {932, 1104}},
                                                {"captain.set", 18, true, {1111, 1112, 1113, 1114}},
                                                {"swan.set", 15, false, {875, 876}},
                                                {"raven.set", 15, false, {933, 934}},
                                                {"festival.shirt", 7, false, {1101}},
                                                {"captain.shirt", 8, false, {1111}},
                                                {"swan.shirt", 9, false, {875}},
                                                {"festival.pants", 6, false, {1102}},
                                                {"captain.pants", 7, false, {1112}},
                                                {"harvest.hair", 5, true, {1103}},
                                                {"captain.hair", 5, false, {1113}},
                                                {"oar.weapon", 6, false, {1114}},
                                                {"butterfly.back", 9, true, {1104}}};
    return all;
}

static std::string CounterOfBought(std::string_view id) {  // the counter of how often it was bought
    bool eachDay = id.starts_with("daily.") || id.starts_with("everyday.");
    std::string month = id.starts_with("term.") ? Today().substr(0, 7) + "/" : "";
    return (eachDay ? "today/paid/" : "paid/") + month + std::string(id);
}

// --- The lists

static bool CanBuy(const Pack& pack, Counters& counters) {
    bool needsOtherPack = *pack.after && !counters[CounterOfBought(pack.after)];
    return !needsOtherPack && counters[CounterOfBought(pack.id)] < pack.maxPurchases;
}
// The game reads "isCanBuy" of the first pack for party dungeons the other way round: 1 once it has been bought.
static bool DoesGameInvertCanBuy(const Pack& pack) {
    return std::string_view(pack.id).starts_with("cooperative") && !*pack.after;
}
// Names the pack that must be bought first, by an id like "kelvarune.step.1". The game reads the step's number from the
// third part.
static Json RequiredPackToJson(const std::string& required) {
    if (required.empty()) return Json::Raw("null");
    return std::string(productIdPrefix) + "step" + required.substr(required.rfind('.'));
}
static Json ContentToJson(const Amount& amount) {
    Json item;
    item["ItemType"] = amount.Bag() == PotionBag ? "itemitembundle"
                       : amount.Bag()            ? "materialbundle"
                                                 : "currencybundle";
    item["ItemName"] = amount.Name();
    item["ItemCount"] = amount.count;
    return item;
}

static Json PackToJson(const Pack& pack, Counters& counters) {
    bool canBuy = CanBuy(pack, counters);
    Json row;
    row["ID"] = std::string(productIdPrefix) + pack.id;
    row["ItemIndex"] = int(&pack - Packs().data());
    row["PossBuyCount"] = pack.maxPurchases;
    row["CharacterBuyCount"] = counters[CounterOfBought(pack.id)];
    row["isCanBuy"] = int(DoesGameInvertCanBuy(pack) ? !canBuy : canBuy);
    row["Price"] = pack.price;
    row["SpriteName"] = pack.picture;
    row["Explanation"] = pack.text;
    row["openFrom"] = RequiredPackToJson(pack.after);
    row["Items"] = Json::Array();
    for (auto& amount : pack.gives) row["Items"].Add(ContentToJson(amount));
    return row;
}

// Returns whether the player has this costume: it lies in the bag, or came with a set and may still be in a letter.
static bool HasCostume(int kind, Counters& counters, const Belongings& own) {
    if (std::ranges::count(own.costumes, kind, &OwnedCostume::kind)) return true;
    for (auto& set : CostumeSets())
        if (std::ranges::count(set.kinds, kind) && counters[CounterOfBought(set.id)]) return true;
    return false;
}
static Json CostumeToJson(const CostumeKind& kind) {
    constexpr int defenseHere = 12;  // this answer has another number for the same bonus
    Json part, option;
    option["type"] = kind.bonus == CostumeKind::Defense ? defenseHere : kind.bonus;
    option["value"] = kind.amount / 100.;
    part["parts"] = kind.place;
    part["name"] = kind.name;
    part["option"].Add(std::move(option));
    return part;
}

static Json CostumeSetToJson(const CostumeSet& set, Counters& counters, const Belongings& own) {
    bool hasAll = std::ranges::all_of(set.kinds, [&](int kind) { return HasCostume(kind, counters, own); });
    Json row;
    row["id"] = std::string(productIdPrefix) + set.id;
    row["price"] = set.price;
    row["buyCount"] = hasAll ? 1 : 0;
    row["recommand"] = set.isRecommended ? 1 : 0;
    for (int id : set.kinds) row["item"].Add(CostumeToJson(*Catalogue::Find(Catalogue::Costumes(), id)));
    return row;
}

SCRIPT("ItemMall_SP/Shop/renew_ItemMall_IAP_Pack", "ItemMall_IAP_Pack") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    Counters counters = Counters::Of(call.store, character);
    Json& packs = call.answer["IAP_PackList"] = Json::Object();
    // the game offers the first step in the list, so steps that were bought are left out
    auto isDone = [&](const Pack& pack) {
        return std::string_view(pack.id).starts_with("stepup") &&
               counters[CounterOfBought(pack.id)] >= pack.maxPurchases;
    };
    for (auto& pack : Packs())
        if (!*pack.list && !isDone(pack)) packs[std::string(productIdPrefix) + pack.id] = PackToJson(pack, counters);
    call.answer["currency"] = "$";  // the same in all countries
    call.answer["costumeList"] = Json::Array();
    Belongings own = Belongings::Of(call.store, character);
    for (auto& set : CostumeSets()) call.answer["costumeList"].Add(CostumeSetToJson(set, counters, own));
}

SCRIPT("ItemMall_SP/Shop/renew_ItemMall_IAP_Fixed_term_Pack", "ItemMall_IAP_Fixed_term_Pack") {
    Counters counters = Counters::Of(call.store, Players::CharacterInPlay(call, Players::Of(call)));
    Month month = Month::Now();
    call.answer["fixedTermStartDate"] = month.start.ToString();
    call.answer["fixedTermEndDate"] = month.end.ToString();
    for (const char* list : {"fixedTermList", "dailyList", "classPackage", "everydayPackage", "eventList"}) {
        Json& rows = call.answer[list] = Json::Array();
        for (auto& pack : Packs())
            if (pack.list == std::string_view(list)) rows.Add(PackToJson(pack, counters));
    }
}

// --- Paying

SCRIPT("ItemMall_SP/Shop/renew_ItemMall_IAP_Pack_Buy_Check", "IAP_Pack_Check") {
    Players::RefuseUnlessSignedIn(call);
    constexpr int nobodyCanPay = 0;
    if (!Billing::isPaid) call.Refuse(nobodyCanPay);
}

struct Receipt {  // stored by the digest of product and receipt, so that each counts once
    std::string product;
    int character = 0;
};
RECORD(Receipt, product, character)

// Returns whether the player gets the things at once, and not by letter.
static bool IsGivenAtOnce(const Pack& pack) {
    constexpr const char* atOnce[] = {"stepup",  "sp.gem", "sp.key", "sp.gold", "buff",
                                      "pack.11", "30days", "daily",  "term"};
    std::string_view id = pack.id;
    return std::ranges::any_of(atOnce, [&](const char* part) { return id.find(part) != id.npos; });
}

static std::string TitleOf(const Pack& pack) {  // the picture's name, except where that does not read like a title
    std::string_view id = pack.id;
    if (id.starts_with("gem.")) return "Diamonds";
    return id.starts_with("cooperative.") ? "Package" : pack.picture;
}

static void GiveBuff(ScriptCall& call, const Character& character, const Pack& pack) {
    constexpr int goldUp = 301, experienceUp = 501, forestSpeed = 701, mineSpeed = 702;  // types of effects
    bool lastsMonth = std::string_view(pack.id).find("30days") != std::string_view::npos;
    double seconds = lastsMonth ? secondsPerMonth : secondsPerHour;
    Json& buff = call.answer["Buff"];
    buff["buffId"] = pack.buff;
    buff["buffDescription"] = pack.text;
    buff["remainSecond"] = Buffs::Give(call.store, character, pack.buff, seconds);
    for (int type : {goldUp, experienceUp, forestSpeed, mineSpeed})
        if (double value = Buffs::Effect(pack.buff, type)) buff["buffValue"] = value;
}

static void Give(ScriptCall& call, Deal& deal, const Pack& pack) {
    if (pack.buff) GiveBuff(call, deal.character, pack);
    if (IsGivenAtOnce(pack))
        Mails::GiveOrSendByMail(deal, {pack.gives}, TitleOf(pack));
    else if (!pack.gives.empty())
        Mails::Send(call.store, deal.character, {.title = TitleOf(pack), .text = pack.text, .parcel = {pack.gives}});
}

static void Give(ScriptCall& call, const Deal& deal, const CostumeSet& set) {
    Parcel parcel;
    for (int kind : set.kinds) parcel.amounts.push_back({kind});
    Mails::Send(call.store, deal.character, {.title = "Your costume", .text = "Wear it well.", .parcel = parcel});
}

// "cooperative.1" opens the dungeons 1 to 3 once more today, "cooperative.2" the next three.
static void OpenDungeonsAgain(Deal& deal, const std::string& id) {
    constexpr int dungeonsPerPackage = 3;
    int last = dungeonsPerPackage * (id.back() - '0');
    for (int dungeon = last; dungeon > last - dungeonsPerPackage; dungeon--)
        deal.counters["today/dungeon/" + std::to_string(dungeon)]--;
}

// Gives what is sold under this id, and returns its price.
static int GiveProduct(ScriptCall& call, Deal& deal, const std::string& id) {
    int price = 0;
    for (auto& pack : Packs()) {
        if (pack.id != id) continue;
        Give(call, deal, pack);
        price = pack.price;
    }
    if (id.starts_with("cooperative.")) OpenDungeonsAgain(deal, id);
    for (auto& set : CostumeSets()) {
        if (set.id != id) continue;
        Give(call, deal, set);
        price = set.price;
    }
    return price;
}

static std::string WithoutPrefix(const std::string& product) {
    return product.starts_with(productIdPrefix) ? product.substr(std::string_view(productIdPrefix).size()) : product;
}
// Gives what the receipt was paid for. A receipt that is sent again brings nothing more.
static void Redeem(ScriptCall& call, Deal& deal, const std::string& product, const std::string& receipt) {
    constexpr int pointsPerPriceUnit = 10;
    std::string id = WithoutPrefix(product), key = engine::Md5(product + "/" + receipt);
    if (call.store.Get<Receipt>(key)) return;
    call.store.Put(key, Receipt{product, deal.character.number});
    int price = GiveProduct(call, deal, id);
    deal.counters["today/mall"]++;
    deal.counters[CounterOfBought(id)]++;
    deal.counters["charged"] += pointsPerPriceUnit * price;
}

// The player has paid for a product with money, and his game sends the receipt.
SCRIPT("ItemMall_SP/Shop/renew_ItemMall_IAP_Pack_Pay", "ItemMall_IAP_Pack_PossibleBuy") {
    constexpr int wrongReceipt = -10;
    Deal deal(call);
    std::string product = call.Field("productID"), receipt = call.Field("transactionID");
    bool isPaid = Billing::isPaid && Billing::isPaid(product, receipt);
    if (!isPaid) call.Refuse(wrongReceipt);
    Redeem(call, deal, product, receipt);
    RegenerateStamina(deal.character);
    deal.SaveAndAnswer();
    Json& answer = call.answer;
    answer["Stamina"] = deal.character.stamina;
    answer["Gem"] = deal.character.gems;
    answer["point"] = deal.counters["charged"];
    answer["purchaseCount"] = deal.counters[CounterOfBought(WithoutPrefix(product))];
    answer["pointCheck"] = ClaimableGiftsToJson(deal.counters, deal.character);
    answer["isBuySkipPackage"] = 0;
}

}  // namespace sandbox
