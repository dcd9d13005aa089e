// Boxes, tickets and packs: opening one uses it up and gives what is in it.
#include "sandbox/economy/DrawPools.h"
#include "sandbox/flow/Money.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

constexpr int badRequest = -10, weaponsFull = -38, armorFull = -39, companionsFull = -40, potionsFull = -41;
enum Box {
    FragmentPack = 317,
    StoneChoice = 578,
    SummonScroll = 651,
    SmithsBox = 765,
    WeaponTicket = 873,
    DiamondPack = 1044,
    TravellersChest = 1045
};

static int UseBox(ScriptCall& call, Deal& deal, const char* field, int count) {
    int kind = deal.Find(deal.own.materials, call.Number(field)).kind;
    if (count < 1 || count > 10) call.Refuse(badRequest);
    deal.Use(kind, count);
    return kind;
}

constexpr std::pair<BagBit, int> bagNumbers[] = {
    {WeaponBag, 1}, {ArmorBag, 2}, {CompanionBag, 3}, {PotionBag, 4}, {MaterialBag, 5}};

// Answers with the material bag and, in "ItemData", with the other bags that were filled; "InventoryType" has their
// numbers.
static void AnswerWithOpenedBags(ScriptCall& call, Deal& deal, int bags) {
    deal.SaveAndAnswer(MaterialBag);
    Json& kinds = call.answer["InventoryType"] = Json::Array();
    for (auto& [bag, number] : bagNumbers)
        if (bags & bag) kinds.Add(number);
    if (bags) deal.own.BagsToJson(call.answer["ItemData"], bags, deal.character);
}

static void GiveFromBox(ScriptCall& call, Deal& deal, int kind, int count = 1) {
    deal.Give(kind, count);
    Amount won{kind, count};
    auto* companion = Catalogue::Find(Catalogue::Companions(), kind);
    Json row;
    row["inventoryType"] = std::ranges::find(bagNumbers, won.Bag(), [](auto& one) { return one.first; })->second;
    row["equipmentName"] = won.Name();
    row["itemCount"] = count;
    row["starGrade"] = companion ? companion->grade : 0;
    call.answer["list"].Add(std::move(row));
}

static void OpenSmithsBox(ScriptCall& call, Deal& deal) {
    constexpr int ironOre = 357;
    constexpr int shield = 310;
    constexpr int weaponStone = 741;
    constexpr int armorStone = 742;
    GiveFromBox(call, deal, ironOre, 20);
    GiveFromBox(call, deal, shield);
    GiveFromBox(call, deal, deal.Luck(.5) ? weaponStone : armorStone);
}

// A ticket gives one of three weapons, for the character's level, for five or for ten levels more. Each fifth ticket
// surely gives the best one.
static void UseWeaponTicket(ScriptCall& call, Deal& deal) {
    constexpr int sureEach = 5, qualities = 3, levelsBetterEach = 5;
    if (deal.Room(WeaponBag) < 1) call.Refuse(weaponsFull);
    int& ticketsUsed = deal.counters["weapon tickets"];
    ticketsUsed++;
    int sinceSureOne = ticketsUsed % sureEach;
    int quality = sinceSureOne == 0 ? qualities - 1 : deal.Pick(qualities);
    GiveFromBox(call, deal, Catalogue::BestPieceFor(1, deal.character.level + levelsBetterEach * quality).id);
    call.answer["gauge"] = sinceSureOne + 1;  // the number of the next ticket, 1 to 5
    call.answer["maxGauge"] = sureEach;
}

static void UseSummonScroll(ScriptCall& call, Deal& deal) {
    if (deal.Room(CompanionBag) < 1) call.Refuse(companionsFull);
    GiveFromBox(call, deal, DrawPools::Companion(deal));
}

static void OpenDiamondPack(ScriptCall& call, Deal& deal) {
    constexpr int diamonds = 500, typeOfDiamonds = 6;
    AddMoney(deal.character.gems, diamonds);
    Json row;
    row["inventoryType"] = typeOfDiamonds;
    row["equipmentName"] = "Diamond";
    row["itemCount"] = diamonds;
    call.answer["list"].Add(std::move(row));
}

SCRIPT("Generate_Items/ItemBox/BoxOpenReward", "BoxOpenReward") {
    constexpr struct {
        int kind;
        void (*open)(ScriptCall& call, Deal& deal);
        int fills;  // the bag that it fills, besides that for materials
    } boxes[] = {{SmithsBox, OpenSmithsBox, 0},
                 {WeaponTicket, UseWeaponTicket, WeaponBag},
                 {SummonScroll, UseSummonScroll, CompanionBag},
                 {DiamondPack, OpenDiamondPack, 0}};
    Deal deal(call);
    int count = call.Number("count"), kind = UseBox(call, deal, "Inventory_Item_ItemID", count);
    auto box = std::ranges::find_if(boxes, [&](auto& one) { return one.kind == kind; });
    if (box == std::end(boxes)) call.Refuse(badRequest);
    call.answer["list"] = Json::Array();
    for (int i = 0; i < count; i++) box->open(call, deal);
    call.answer["gold"] = deal.character.gold;
    call.answer["dia"] = deal.character.gems;
    AnswerWithOpenedBags(call, deal, box->fills);
}

SCRIPT("Generate_Items/ItemBox/OpenItemBox", "openItemBox") {
    constexpr int healthPotion = 255;
    constexpr int manaPotion = 259;
    constexpr int potions = 5;
    constexpr int firstArmorPlace = 2, armorPlaces = 4;
    Deal deal(call);
    if (UseBox(call, deal, "materialId", 1) != TravellersChest) call.Refuse(badRequest);
    if (deal.Room(ArmorBag) < 1) call.Refuse(armorFull);
    if (deal.Room(PotionBag) < 1) call.Refuse(potionsFull);
    deal.Give(healthPotion, potions);
    deal.Give(manaPotion, potions);
    deal.Give(Catalogue::BestPieceFor(firstArmorPlace + deal.Pick(armorPlaces), deal.character.level).id);
    AnswerWithOpenedBags(call, deal, ArmorBag | PotionBag);
}

SCRIPT("Achievement/Version3/renew_Character_Claim_RandomFragReward", "OpenRandomFragReward") {
    constexpr int firstFragment = 272;
    constexpr int kinds = 17;
    constexpr int moonStone = 601;
    constexpr int sunStone = 602;
    Deal deal(call);
    if (UseBox(call, deal, "matinventid", 1) != FragmentPack) call.Refuse(badRequest);
    struct {
        const char* key;
        int kind, count;
    } won[] = {{"Frag", firstFragment + deal.Pick(kinds), 10 + deal.Pick(11)},  // 10 to 20
               {"Moon", moonStone, 5 + deal.Pick(6)},
               {"Sun", sunStone, deal.Pick(4)}};
    for (auto& [key, kind, count] : won) {
        call.answer[key] = Catalogue::Find(Catalogue::Materials(), kind)->name;
        call.answer[std::string(key) + "Count"] = count;
        if (count) deal.Give(kind, count);
    }
    deal.SaveAndAnswer(MaterialBag);
}

SCRIPT("Achievement/Version3/renew_Character_Claim_SelectFragReward", "OpenSelectFragReward") {
    constexpr int stones[] = {269, 314, 342, 341, 316, 315}, count = 10;
    Deal deal(call);
    int stone = call.Number("selstoneid");
    if (UseBox(call, deal, "matinventid", 1) != StoneChoice ||
        std::find(std::begin(stones), std::end(stones), stone) == std::end(stones))
        call.Refuse(badRequest);
    deal.Give(stone, count);
    call.answer["Frag"] = Catalogue::Find(Catalogue::Materials(), stone)->name;
    call.answer["FragCount"] = count;
    deal.SaveAndAnswer(MaterialBag);
}

}  // namespace sandbox
