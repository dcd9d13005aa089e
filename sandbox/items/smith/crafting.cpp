// Things made from materials: evolution stones, unique ores, pieces taken apart, recipes, potions.
#include <algorithm>

#include "sandbox/core/Tables.h"
#include "sandbox/economy/Goods.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

using engine::JSONNode;
constexpr int badRequest = -10, exchangeFailed = -161, potionFailed = -53, onlyOne = 1;

static int KindNamed(ScriptCall& call, const std::string& name) {
    for (auto& kind : Catalogue::Materials())
        if (kind.name == name) return kind.id;
    for (auto& kind : Catalogue::Potions())
        if (kind.name == name) return kind.id;
    call.Refuse(badRequest);
}
static void MadeItemToJson(Json& list, const std::string& name, int count) {
    Json row;
    row["equipmentName"] = name;
    row["itemCount"] = count;
    list.Add(std::move(row));
}

// --- Evolution stones

constexpr const char* classes[] = {"Archer", "Assassin", "Fighter", "Mage", "Support", "Tank"};
constexpr int fragmentsForChosenStone = 200, fragmentsForRandomStone = 80, stonesForBetterStone = 5;
constexpr int ordinaryStones = int(std::size(classes)), stones = 2 * ordinaryStones;
static bool IsBetterStone(int number) { return number >= ordinaryStones; }
static std::string StoneName(int number) {  // 0 to 5: ordinary stones; 6 to 11: the better ones
    return std::string(IsBetterStone(number) ? "UnCommon " : "") + classes[number % ordinaryStones] +
           " Evolution Stone";
}
static int NumberOfStone(ScriptCall& call, int kind) {
    for (int number = 0; number < stones; number++)
        if (KindNamed(call, StoneName(number)) == kind) return number;
    call.Refuse(badRequest);
}

SCRIPT("LoadPlayerData_SP/Life_Fragment/renew_Data2", "data2") {
    Deal deal(call);
    call.answer["CurrentFrag"] = deal.OwnedCount(KindNamed(call, "Life Fragment"));
    call.answer["random"] = fragmentsForRandomStone;
    call.answer["normalEvo"] = fragmentsForChosenStone;
    call.answer["unCommonEvo"] = stonesForBetterStone;
    for (int i = 0; i < stones; i++) {
        int kind = KindNamed(call, StoneName(i));
        std::string key = std::string(IsBetterStone(i) ? "uc_" : "") + classes[i % ordinaryStones] + "EvoStone_Count";
        call.answer[key] = deal.OwnedCount(kind);
        Json row;
        row["Equipment_Name"] = StoneName(i);
        row["Equipment_ID"] = kind;
        call.answer["EvoStone_Data"].Add(std::move(row));
    }
}

// Makes an evolution stone, of the chosen or of any kind.
SCRIPT("LoadPlayerData_SP/Life_Fragment/renew_Craft2", "craft2") {
    Deal deal(call);
    int chosen = call.Number("equipmentId");  // 0: any ordinary stone
    int number = chosen ? NumberOfStone(call, chosen) : deal.Pick(ordinaryStones);
    if (IsBetterStone(number))
        deal.Use(KindNamed(call, StoneName(number - ordinaryStones)), stonesForBetterStone);
    else
        deal.Use(KindNamed(call, "Life Fragment"), chosen ? fragmentsForChosenStone : fragmentsForRandomStone);
    deal.Give(KindNamed(call, StoneName(number)));
    call.answer["Result"] = StoneName(number);
    deal.SaveAndAnswer(MaterialBag);
}

// --- Unique ores

SCRIPT("Generate_Items/Blacksmith/MakingAccessories/renew_GetMakingMaterial", "GetMakingMaterial") {
    constexpr int oresForOne = 100, maxAtOnce = 10;
    constexpr const char* ores[] = {"Iron Ore", "Mithril", "orihalcon"};
    Deal deal(call);
    int count = call.Number("count"), kind = call.Number("materialid");
    auto ore =
        std::find_if(std::begin(ores), std::end(ores), [&](auto& name) { return KindNamed(call, name) == kind; });
    if (ore == std::end(ores) || count < 1 || count > maxAtOnce) call.Refuse(badRequest);
    deal.Use(kind, oresForOne * count);
    deal.Give(KindNamed(call, std::string("Unique ") + *ore), count);
    deal.SaveAndAnswer(MaterialBag);
}

// --- Taking pieces apart: this fills a gauge for weapons and one for armour, counted in hundredths of a percent

constexpr int weapons = 1, armor = 2;  // the types of gauges
static std::string Gauge(int type) { return "taken apart/" + std::to_string(type); }
static void GaugesToJson(Json& answer, Deal& deal) {
    answer["weaponPercent"] = deal.counters[Gauge(weapons)] / 100.;
    answer["armorPercent"] = deal.counters[Gauge(armor)] / 100.;
}

SCRIPT("LoadPlayerData_SP/Player_Equipment/LoadItemExtractionData", "LoadItemExtractionData") {
    Deal deal(call);
    GaugesToJson(call.answer, deal);
}

// Takes pieces apart and fills a gauge.
SCRIPT("Generate_Items/ItemExtraction/ItemExtraction", "ItemExtraction") {
    Deal deal(call);
    int type = call.Number("equipmentType");
    auto ids = deal.Numbers("itemData");
    enum Column { Level, Grade, Percent };
    JSONNode values = ReadTopicTables("materials")["ItemExtraction"]["value"];
    if (ids.empty() || (type != weapons && type != armor)) call.Refuse(badRequest);
    for (int id : ids) {
        OwnedPiece& piece = deal.UseUp(deal.own.pieces, id);
        auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind);
        if (!kind || type != (kind->IsWeapon() ? weapons : armor)) call.Refuse(badRequest);
        for (int i = 1; i < values.Count(); i++)
            if (values[i][Level].AsInt() == kind->level && values[i][Grade].AsInt() == piece.grade)
                deal.counters[Gauge(type)] += int(values[i][Percent].AsDouble() * 100 + .5);
    }
    GaugesToJson(call.answer, deal);
    deal.SaveAndAnswer(PieceBags);
}

SCRIPT("Generate_Items/ItemExtraction/ItemResultExtraction", "ItemResultExtraction") {
    constexpr int full = 100'00;
    Deal deal(call);
    int type = call.Number("equipmentType");
    if ((type != weapons && type != armor) || deal.counters[Gauge(type)] < full) call.Refuse(badRequest);
    deal.counters[Gauge(type)] -= full;
    const char* stone = type == weapons ? "Weapon Transcendental Stone" : "Armor Transcendental Stone";
    deal.Give(KindNamed(call, stone));
    MadeItemToJson(call.answer["resultItems"], stone, onlyOne);
    GaugesToJson(call.answer["percent"], deal);
    deal.SaveAndAnswer(MaterialBag);
}

// --- Making things by recipe

// Returns what the recipe with this number needs or makes.
static std::vector<Amount> AmountsOf(const JSONNode& rows, int recipe) {
    std::vector<Amount> amounts;
    for (int i = 1; i < rows.Count(); i++) {  // the first row names the columns
        JSONNode row = rows[i];
        int end = row.Count();  // rows begin differently, but all end with recipe, kind, name and count
        if (row[end - 4].AsInt() == recipe) amounts.push_back({row[end - 3].AsInt(), row[end - 1].AsInt()});
    }
    return amounts;
}

// Reads the recipes of one group. Each becomes a good that players exchange for materials.
static void AddRecipes(const JSONNode& group, std::vector<Good>& goods) {
    enum Column { Id = 1, ChancePercent = 4 };
    JSONNode recipes = group["Equipment_Explanation"];
    for (int i = 1; i < recipes.Count(); i++) {  // the first row names the columns
        Good good{.shelf = Good::Exchanges, .id = recipes[i][Id].AsInt()};
        good.chance = recipes[i][ChancePercent].AsDouble() / 100;
        good.costs = AmountsOf(group["Equipment_NeedList"], good.id);
        good.gives = AmountsOf(group["Equipment_MakeList"], good.id);
        goods.push_back(std::move(good));
    }
}
static const bool recipesRegistered = Goods::Add([] {
    std::vector<Good> goods;
    JSONNode groups = ReadTopicTables("materials");
    AddRecipes(groups["Equipment_Processing"], goods);   // the smith's own recipes
    AddRecipes(groups["ExtractionItemExcange"], goods);  // for the stones that players get by taking pieces apart
    return goods;
});

SCRIPT("Generate_Items/Exchange/renew_ExchangeMakingItem", "ExchangeMakingItem") {
    Deal deal(call);
    int recipe = call.Number("exchangePairId"), count = call.Number("exchangeCount");
    const Good* good = Goods::Find(Good::Exchanges, recipe);
    // an exchange that also calls a function (`onBought`) can only be made one at a time
    if (good && good->onBought && count != 1) call.Refuse(badRequest);
    Sale sale = Goods::Buy(deal, Good::Exchanges, recipe, count);
    deal.GiveAll(sale);
    call.answer["ExchangeCount"] = sale.won;
    if (!sale.won) call.answer["retCode"] = exchangeFailed;
    deal.SaveAndAnswer(MaterialBag);
}

// --- Potions

constexpr int borage = 20, thyme = 5;

SCRIPT("PotionManufacturing/renew_PotionManufacture_GetMatCount", "PotionGetMatCount") {
    Deal deal(call);
    call.answer["Count_Mat1"] = deal.OwnedCount(KindNamed(call, "Borage"));
    call.answer["Count_Mat2"] = deal.OwnedCount(KindNamed(call, "Thyme"));
    call.answer["Count_Item1"] = deal.OwnedCount(KindNamed(call, "Large HP Potion"));
    call.answer["Count_Item2"] = deal.OwnedCount(KindNamed(call, "Large MP Potion"));
}

SCRIPT("PotionManufacturing/renew_PotionManufacture_Manufacturing", "MakePotion") {
    static constexpr const char* potions[] = {"Superlative Potion(HP)", "Superlative Potion(MP)",
                                              "Blessed Potion(Gold)", "Blessed Potion(Exp)"};
    constexpr int firstNumber = 14;  // by which the game knows the first of them
    Deal deal(call);
    deal.Use(KindNamed(call, "Borage"), borage);
    deal.Use(KindNamed(call, "Thyme"), thyme);
    double blessed = .01 * (1 + deal.own.CraftBonusPercent(Blessing)),
           superlative = .01 * (29 + deal.own.CraftBonusPercent(Brewing));
    if (deal.Luck(blessed + superlative)) {
        bool isBlessed = deal.Luck(blessed / (blessed + superlative)), isSecondOfItsSort = deal.Luck(.5);
        int which = (isBlessed ? 2 : 0) + (isSecondOfItsSort ? 1 : 0);
        deal.Give(KindNamed(call, potions[which]));
        call.answer["Potion"] = firstNumber + which;
    } else
        call.answer["retCode"] = potionFailed;
    deal.SaveAndAnswer(PotionBag | MaterialBag);
}

}  // namespace sandbox
