// The market where players pay with materials from boss raids.
#include <algorithm>

#include "engine/data/Format.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

constexpr int garnet = 831, demonsHorn = 846, golemFragment = 847, argosHorn = 574;

struct Product {
    int type, id, price, currency, maxPerWeek;  // maxPerWeek: how often it can be bought; -1: without a limit
    const char *name, *description, *icon;
    bool IsSoldOut(int bought) const { return maxPerWeek >= 0 && bought >= maxPerWeek; }
};
static constexpr Product products[] = {
    {1, 1, 20, garnet, -1, "Bag of Gold", "Five stages' worth of gold.", "Gold 02c"},
    {2, 2, 1, garnet, 10, "Moon Stone", "Unlocks a gem slot.", "Moon Stone"},
    {2, 3, 1, garnet, 5, "Sun Stone", "Unlocks the third gem slot and beyond.", "Sun Stone"},
    {2, 7, 50, garnet, 3, "Argos Horn", "Opens Argos' pocket.", "Argos Horn"},
    {3, 4, 40, garnet, 1, "Blessed Potion(Gold)", "More gold for an hour.", "buff_gold"},
    {4, 5, 100, demonsHorn, 1, "Demon Sword", "A raid sword carved from horn.", "Demon Sword"},
    {4, 6, 100, golemFragment, 1, "Golem Shirt", "A raid shirt. Heavier than it looks.", "Golem Shirt"}};

constexpr int saleDays = 7, secondsPerDay = 86400;
static std::int64_t CurrentSale() { return engine::DateTime::Now().milliseconds / 1000 / secondsPerDay / saleDays; }
static std::string PurchaseCounterKey(const Product& product) {
    return "raid market/" + std::to_string(CurrentSale()) + "/" + std::to_string(product.id);
}

// Returns what the player gets: gold, or the thing with the product's name in the catalogue.
static Parcel Contents(const Product& product) {
    if (product.type == 1) return {{Clears(5)}};
    auto named = [&](auto& kinds) {
        auto kind = std::ranges::find_if(kinds, [&](auto& one) { return one.name == std::string(product.name); });
        return kind == kinds.end() ? 0 : kind->id;
    };
    for (int kind : {named(Catalogue::Materials()), named(Catalogue::Potions()), named(Catalogue::Pieces())})
        if (kind) return {{{kind}}};
    return {};
}

static Json BalanceToJson(const Belongings& own, int currency) {
    Json balance;
    balance["Equipment_ID"] = currency;
    balance["Item_Count"] = own.OwnedCount(currency);
    return balance;
}
static Json ProductToJson(const Product& product, int bought) {
    Json row;
    row["type"] = product.type;
    row["id"] = product.id;
    row["price"] = product.price;
    row["itemName"] = product.name;
    row["itemDesc"] = product.description;
    row["iconName"] = product.icon;
    row["buyCount"] = bought;
    row["maxCount"] = product.maxPerWeek;
    row["needItem"] = product.currency;
    row["buyPossible"] = product.IsSoldOut(bought) ? 0 : 1;
    return row;
}

static Json RaidMarketToJson(ScriptCall& call, const Character& character) {
    Counters counters = Counters::Of(call.store, character);
    Belongings own = Belongings::Of(call.store, character);
    auto date = [](std::int64_t day) { return engine::DateTime{day * secondsPerDay * 1000}.ToString(); };
    Json market = Json::Object();
    market["openDate"] = date(CurrentSale() * saleDays);
    market["closeDate"] = date((CurrentSale() + 1) * saleDays - 1);  // the sale's last day
    market["retCode"] = 1;
    market["itemInfo"] = Json::Array();
    for (int currency : {garnet, demonsHorn, golemFragment, argosHorn})
        market["itemInfo"].Add(BalanceToJson(own, currency));
    for (auto& product : products) market["list"].Add(ProductToJson(product, counters[PurchaseCounterKey(product)]));
    return market;
}
ENTRY_PART { call.answer["bossRaidMarket"] = RaidMarketToJson(call, character); }
SCRIPT("BossRaid/bossRaidMarketList", "bossRaidMarket") {
    call.answer = RaidMarketToJson(call, Players::CharacterInPlay(call, Players::Of(call)));
}

static int BagNumber(const Amount& gift) {  // the number that the market's panel has for the bag
    constexpr int weapons = 1;
    constexpr int armor = 2;
    constexpr int potions = 4;
    constexpr int materials = 5;
    constexpr int money = 6;
    if (gift.kind < 0) return money;
    switch (gift.Bag()) {
        case WeaponBag:
            return weapons;
        case ArmorBag:
            return armor;
        case PotionBag:
            return potions;
        default:
            return materials;
    }
}

static Json GiftToJson(const Amount& gift) {
    auto* piece = Catalogue::Find(Catalogue::Pieces(), gift.kind);  // null: it is no weapon or armour
    Json row;
    row["itemName"] = gift.Name();
    row["itemCount"] = gift.count;
    row["grade"] = piece ? piece->grade : 1;
    row["equipmentLevel"] = piece ? piece->level : 1;
    row["equipmentId"] = gift.ClientItemId();
    row["inventoryType"] = BagNumber(gift);
    row["itemType"] = piece && piece->raid ? 1 : 0;
    return row;
}

// Buys a product for materials that raids leave.
SCRIPT("BossRaid/bossRaidMarketBuyItem", "bossRaidMarketBuyItem") {
    constexpr int soldOut = -410, tooFewMaterials = -652;
    Deal deal(call);
    auto product = std::ranges::find(products, call.Number("itemId"), &Product::id);
    if (product == std::end(products)) call.Refuse(soldOut);
    const Parcel contents = Contents(*product);
    const int timesBefore = deal.counters[PurchaseCounterKey(*product)], timesBought = timesBefore + 1;
    if (contents.IsEmpty() || product->IsSoldOut(timesBefore)) call.Refuse(soldOut);
    if (deal.OwnedCount(product->currency) < product->price) call.Refuse(tooFewMaterials);
    deal.counters[PurchaseCounterKey(*product)] = timesBought;
    deal.GiveAll(contents);
    deal.Use(product->currency, product->price);
    deal.SaveAndAnswer(MaterialBag);
    call.answer["useItemId"] = product->currency;
    call.answer["useItemCount"] = deal.OwnedCount(product->currency);
    call.answer["buyCount"] = timesBought;
    call.answer["buyPossible"] = product->IsSoldOut(timesBought) ? 0 : 1;
    call.answer["list"].Add(GiftToJson(contents.amounts[0].For(deal.character)));
}

}  // namespace sandbox
