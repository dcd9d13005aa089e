// What players do with their bags: selling things, breaking them down, buying more places, and choosing the potions to
// take along.
#include <cmath>

#include "sandbox/flow/Money.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

constexpr int badRequest = -10, bagAtMaxSize = -116;
// Kinds of things, with the numbers that requests use for them.
enum Type { Weapon = 1, Armor, Companion, Consumable, Material, Accessory, Costume = 8 };

static int BagOf(int type) {
    constexpr int bags[] = {0, WeaponBag, ArmorBag, CompanionBag, PotionBag, MaterialBag, AccessoryBag, 0, CostumeBag};
    return type > 0 && type < int(std::size(bags)) ? bags[type] : 0;
}

// Uses up one thing, or `count` of a stack, and returns the gold for it.
static std::int64_t Sell(ScriptCall& call, Deal& deal, int type, int id, int count) {
    auto one = [&](auto& bag) { return std::int64_t(Belongings::SellPrice(deal.UseUp(bag, id))); };
    if (type == Weapon || type == Armor) return one(deal.own.pieces);
    if (type == Accessory) return one(deal.own.accessories);
    if (type == Costume) return one(deal.own.costumes);
    if (type == Companion) return one(deal.own.companions);
    if (count < 1) call.Refuse(badRequest);
    if (type == Consumable) {  // here `id` is the potion's kind
        auto* kind = Catalogue::Find(Catalogue::Potions(), id);
        if (!kind) call.Refuse(badRequest);
        for (auto& potion : deal.own.potions)
            if (potion.kind == id && potion.place) call.Refuse(badRequest);
        deal.Use(id, count);
        return std::int64_t(kind->price) * count;
    }
    for (auto& stack : deal.own.materials)
        if (type == Material && stack.id == id && stack.count >= count) {
            auto* kind = Catalogue::Find(Catalogue::Materials(), stack.kind);
            if (!kind || kind->name == std::string("Key")) break;
            stack.count -= count;
            std::int64_t price = std::int64_t(kind->price) * count;
            if (!stack.count) deal.UseUp(deal.own.materials, id);
            return price;
        }
    call.Refuse(badRequest);
}

SCRIPT("UpdatePlayerData_SP/Player_Sell_InventoryEquipment/renew_Sell_InventoryItems", "Sell_Items") {
    Deal deal(call);
    auto numbers = deal.Numbers("data");  // "id:type:count", joined by "@"
    std::int64_t sum = 0;
    int bags = 0;
    if (numbers.empty() || numbers.size() % 3) call.Refuse(badRequest);
    for (std::size_t i = 0; i < numbers.size(); i += 3) {
        sum += Sell(call, deal, numbers[i + 1], numbers[i], numbers[i + 2]);
        bags |= BagOf(numbers[i + 1]);
    }
    int percent = deal.own.CraftBonusPercent(Trading);
    AddMoney(deal.character.gold, std::int64_t(std::nearbyint(float(sum) + float(percent) * .01f * float(sum))));
    deal.SaveAndAnswer(bags);
}

SCRIPT("UpdatePlayerData_SP/Player_Sell_InventoryEquipment/renew_Dismantle_InventoryItems", "Dismantle_Item") {
    Deal deal(call);
    auto numbers = deal.Numbers("data");  // "id:type", joined by "@"
    int fragments[2] = {};
    if (numbers.empty() || numbers.size() % 2) call.Refuse(badRequest);
    for (std::size_t i = 0; i < numbers.size(); i += 2) {
        int id = numbers[i], type = numbers[i + 1];
        if (type != Weapon && type != Armor) call.Refuse(badRequest);
        int grade = deal.UseUp(deal.own.pieces, id).grade;
        for (int piece = 0; piece < grade; piece++) fragments[type - 1] += deal.Luck(.5) ? 2 : 1;
    }
    for (int type : {Weapon, Armor}) {
        const char* name = type == Weapon ? "Weapon fragment" : "Armor fragment";
        for (auto& kind : Catalogue::Materials())
            if (kind.name == std::string(name) && fragments[type - 1]) deal.Give(kind.id, fragments[type - 1]);
    }
    call.answer["weapon_fragment_count"] = fragments[0];
    call.answer["armor_fragment_count"] = fragments[1];
    deal.SaveAndAnswer(PieceBags | MaterialBag);
}

SCRIPT("ItemMall_SP/Shop/renew_ItemMall_ExpandInventory", "expandInventory") {
    constexpr int maxPages = 20, price = 100;
    constexpr std::pair<int, int> bags[] = {{},
                                            {WeaponBag, 16},
                                            {ArmorBag | CostumeBag, 16},
                                            {AccessoryBag, 16},
                                            {MaterialBag | PotionBag, 16},
                                            {CompanionBag, 9}};
    Deal deal(call);
    int which = call.Number("inventory");
    if (which < 1 || which >= int(std::size(bags))) call.Refuse(badRequest);
    auto [chosen, page] = bags[which];
    bool grows = false;
    for (BagBit bag : {WeaponBag, ArmorBag, CostumeBag, AccessoryBag, PotionBag, MaterialBag, CompanionBag}) {
        if (!(chosen & bag) || deal.own.Places(bag) >= maxPages * page) continue;
        deal.own.Places(bag) += page;
        grows = true;
    }
    if (!grows) call.Refuse(bagAtMaxSize);
    deal.Pay(0, price);
    const std::pair<const char*, BagBit> told[] = {
        {"Weapon", WeaponBag},       {"Armor", ArmorBag},    {"Consumables", PotionBag}, {"Material", MaterialBag},
        {"Accessory", AccessoryBag}, {"Ally", CompanionBag}, {"Costume", CostumeBag}};
    for (auto& [name, bag] : told) call.answer[name] = deal.own.Places(bag);
    deal.SaveAndAnswer();
}

SCRIPT("WorldMap_/renew_Update_PotionStatus", "BlessedPotionInfo") {
    Deal deal(call);
    for (auto& potion : deal.own.potions) potion.place = 0;
    for (auto [field, place] : {std::pair("pot1id", 1), {"pot2id", 2}}) {
        // the request gives a potion's kind instead of an id, because there is only one stack of each kind
        auto stack = std::ranges::find(deal.own.potions, call.Number(field), &Owned::kind);
        if (stack != deal.own.potions.end()) stack->place = place;
    }
    deal.SaveAndAnswer(PotionBag);
}

}  // namespace sandbox
