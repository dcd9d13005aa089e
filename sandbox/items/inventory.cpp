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

static std::int64_t SellPotions(ScriptCall& call, Deal& deal, int kindId, int count) {
    auto* kind = Catalogue::Find(Catalogue::Potions(), kindId);
    if (!kind) call.Refuse(badRequest);
    for (auto& potion : deal.own.potions)
        if (potion.kind == kindId && potion.place) call.Refuse(badRequest);
    deal.Use(kindId, count);
    return std::int64_t(kind->price) * count;
}
static std::int64_t SellMaterials(ScriptCall& call, Deal& deal, int id, int count) {
    auto stack = std::ranges::find(deal.own.materials, id, &Owned::id);
    if (stack == deal.own.materials.end() || stack->count < count) call.Refuse(badRequest);
    auto* kind = Catalogue::Find(Catalogue::Materials(), stack->kind);
    if (!kind || kind->name == std::string("Key")) call.Refuse(badRequest);
    stack->count -= count;
    if (!stack->count) deal.UseUp(deal.own.materials, id);
    return std::int64_t(kind->price) * count;
}

// Uses up one thing, or `count` of a stack, and returns the gold for it. `id` is a potion's kind, but the own id of
// anything else.
static std::int64_t Sell(ScriptCall& call, Deal& deal, int type, int id, int count) {
    auto sellOne = [&](auto& bag) { return std::int64_t(Belongings::SellPrice(deal.UseUp(bag, id))); };
    if (type == Weapon || type == Armor) return sellOne(deal.own.pieces);
    if (type == Accessory) return sellOne(deal.own.accessories);
    if (type == Costume) return sellOne(deal.own.costumes);
    if (type == Companion) return sellOne(deal.own.companions);
    if (count < 1) call.Refuse(badRequest);
    if (type == Consumable) return SellPotions(call, deal, id, count);
    if (type == Material) return SellMaterials(call, deal, id, count);
    call.Refuse(badRequest);
}

SCRIPT("UpdatePlayerData_SP/Player_Sell_InventoryEquipment/renew_Sell_InventoryItems", "Sell_Items") {
    Deal deal(call);
    auto numbers = deal.Numbers("data");  // "id:type:count", joined by "@"
    std::int64_t sum = 0;
    int bags = 0;
    if (numbers.empty() || numbers.size() % 3) call.Refuse(badRequest);
    for (std::size_t i = 0; i < numbers.size(); i += 3) {
        int id = numbers[i], type = numbers[i + 1], count = numbers[i + 2];
        sum += Sell(call, deal, type, id, count);
        bags |= BagOf(type);
    }
    int percent = deal.own.CraftBonusPercent(Trading);
    // calculated in floats, as the game does for the sum that it shows
    float withBonus = float(sum) + float(percent) * .01f * float(sum);
    AddMoney(deal.character.gold, std::int64_t(std::nearbyint(withBonus)));
    deal.SaveAndAnswer(bags);
}

// Breaks weapons and armour down into fragments, one or two for each star.
SCRIPT("UpdatePlayerData_SP/Player_Sell_InventoryEquipment/renew_Dismantle_InventoryItems", "Dismantle_Item") {
    Deal deal(call);
    auto numbers = deal.Numbers("data");  // "id:type", joined by "@"
    int weaponFragments = 0, armorFragments = 0;
    if (numbers.empty() || numbers.size() % 2) call.Refuse(badRequest);
    for (std::size_t i = 0; i < numbers.size(); i += 2) {
        int id = numbers[i], type = numbers[i + 1];
        if (type != Weapon && type != Armor) call.Refuse(badRequest);
        int& fragments = type == Weapon ? weaponFragments : armorFragments;
        int grade = deal.UseUp(deal.own.pieces, id).grade;
        for (int star = 0; star < grade; star++) fragments += deal.Luck(.5) ? 2 : 1;
    }
    constexpr int weaponFragmentKind = 318, armorFragmentKind = 319;
    if (weaponFragments) deal.Give(weaponFragmentKind, weaponFragments);
    if (armorFragments) deal.Give(armorFragmentKind, armorFragments);
    call.answer["weapon_fragment_count"] = weaponFragments;
    call.answer["armor_fragment_count"] = armorFragments;
    deal.SaveAndAnswer(PieceBags | MaterialBag);
}

// Adds a page to each of these bags that can still grow. Returns false if none can.
static bool AddPages(Belongings& own, int bags, int placesPerPage) {
    constexpr int maxPages = 20;
    bool grows = false;
    for (BagBit bag : {WeaponBag, ArmorBag, CostumeBag, AccessoryBag, PotionBag, MaterialBag, CompanionBag}) {
        bool isMeant = bags & bag;
        if (!isMeant || own.Places(bag) >= maxPages * placesPerPage) continue;
        own.Places(bag) += placesPerPage;
        grows = true;
    }
    return grows;
}
static void PlacesToJson(Json& answer, const Belongings& own) {
    constexpr std::pair<const char*, BagBit> bags[] = {{"Weapon", WeaponBag},       {"Armor", ArmorBag},
                                                       {"Consumables", PotionBag},  {"Material", MaterialBag},
                                                       {"Accessory", AccessoryBag}, {"Ally", CompanionBag}};
    for (auto& [name, bag] : bags) answer[name] = own.Places(bag);
}

// Adds a page to the chosen bags, for diamonds.
SCRIPT("ItemMall_SP/Shop/renew_ItemMall_ExpandInventory", "expandInventory") {
    constexpr int price = 100;  // in diamonds
    constexpr struct {
        int bags, placesPerPage;
    } choices[] = {{},  // requests count from 1
                   {WeaponBag, 16},
                   {ArmorBag | CostumeBag, 16},
                   {AccessoryBag, 16},
                   {MaterialBag | PotionBag, 16},
                   {CompanionBag, 9}};
    Deal deal(call);
    int number = call.Number("inventory");
    if (number < 1 || number >= int(std::size(choices))) call.Refuse(badRequest);
    auto [bags, placesPerPage] = choices[number];
    if (!AddPages(deal.own, bags, placesPerPage)) call.Refuse(bagAtMaxSize);
    deal.PayDiamonds(price);
    PlacesToJson(call.answer, deal.own);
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
