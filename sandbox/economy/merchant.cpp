// The village's merchant. Regular customers pay less.
#include "sandbox/economy/Goods.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

constexpr int priceMultiplier = 4;  // his price, compared with what he pays for the same thing
constexpr int materials[] = {621, 624, 625, 357, 358, 359, 623, 601, 602};
struct Potion {
    int kind;
    double clears;
};
constexpr Potion potions[] = {{253, .1}, {257, .1}, {254, .2}, {258, .2}};  // two small and two medium ones

static const bool merchantGoodsRegistered = Goods::Add([] {
    std::vector<Good> all;
    for (auto& [kind, clears] : potions) all.push_back({Good::Merchant, kind, {Clears(clears)}, {{kind}}});
    for (int kind : materials)
        all.push_back({Good::Merchant,
                       kind,
                       {{Gold, priceMultiplier * Catalogue::Find(Catalogue::Materials(), kind)->price}},
                       {{kind}}});
    return all;
});

static std::int64_t PriceOf(int kind, const Character& character) {
    return Goods::Price(Goods::Find(Good::Merchant, kind)->costs[0], character);
}

SCRIPT("Merchant/renew_Merchant_ItemList_Consumables", "potions") {
    constexpr int potionCooldownSeconds = 300;
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    for (auto& [id, clears] : potions) {
        auto* kind = Catalogue::Find(Catalogue::Potions(), id);
        Json row;
        row["Item_User"] = "Player";
        row["Equipment_Name"] = kind->name;
        row["Primary_key"] = id;
        row["Description"] = kind->description;
        row["Effect_Rate"] = kind->rate;
        row["Cooldown"] = potionCooldownSeconds;
        row["Price"] = PriceOf(id, character);
        row["Item_Type"] = "CONSUMEABLE";
        row["Effect_Type"] = kind->effect;
        call.answer["potions"].Add(std::move(row));
    }
}
SCRIPT("Merchant/renew_Merchant_ItemList_Token", "token") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    for (int id : materials) {
        auto* kind = Catalogue::Find(Catalogue::Materials(), id);
        Json row;
        row["Equipment_Name"] = kind->name;
        row["Description"] = kind->description;
        row["Equipment_ID"] = id;
        row["Price"] = PriceOf(id, character);
        call.answer["itemList"].Add(std::move(row));
    }
}

static void Buy(ScriptCall& call) {
    constexpr int atOnce = 25;
    Deal deal(call);
    int count = call.Number("count");
    if (count > atOnce) call.Refuse(Goods::badRequest);
    double priceFactor = 1 - deal.own.CraftBonusPercent(PotionRebate) / 100.;
    deal.GiveAll(Goods::Buy(deal, Good::Merchant, call.Number("id"), count, priceFactor));
    deal.SaveAndAnswer();
}
SCRIPT("UpdatePlayerData_SP/Merchant/renew_Buy_Potions", "buyPotions") { Buy(call); }
SCRIPT("UpdatePlayerData_SP/Merchant/renew_Buy_Materials", "buyMaterials") { Buy(call); }

}  // namespace sandbox
