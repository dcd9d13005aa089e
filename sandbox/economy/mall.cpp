// The mall: stamina, gold, materials and draws for diamonds.
#include "sandbox/core/Tables.h"
#include "sandbox/economy/Benefits.h"
#include "sandbox/economy/DrawPools.h"
#include "sandbox/economy/Goods.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

enum Tab {
    StaminaTab = 1,
    GoldTab,
    CompanionTab = 5,
    ConsumableTab = 7,
    TokenTab,
    PieceTab = 13,
    EventTab,
    MaterialTab
};
// materials that cost less than 30 diamonds are sold in bundles of thirty
constexpr int piecesPerBundle = 30, bundlePriceLimit = 30, bundlesPerDay = 20;

struct CompanionDraw {
    int count, minStars;
};
static void DrawCompanions(Deal& deal, Sale& sale, CompanionDraw draw) {
    for (int i = 0; i < draw.count; i++) sale.amounts.push_back({DrawPools::Companion(deal, draw.minStars)});
}
static void DrawFivePieces(Deal& deal, Sale& sale) {
    for (int i = 0; i < 5; i++) DrawPools::Piece(deal, sale);
}
// `title` is "NUMBER#NAME". The number can be left out.
static const bool mallGoodsRegistered = Goods::Add({
    {.shelf = Good::Mall,
     .id = 301,
     .costs = {{Gems, 30}},
     .gives = {{Stamina, 50}},
     .maxPerDay = 3,
     .tab = StaminaTab,
     .title = "50#Stamina",  // the game shows it as "50 Stamina"
     .icon = "Stamina",
     .isBestValue = true},
    {.shelf = Good::Mall,
     .id = 302,
     .costs = {{Gems, 50}},
     .gives = {Clears(10)},  // the gold of ten won stages
     .maxPerDay = 3,
     .tab = GoldTab,
     .title = "#Gold",  // the number depends on the buyer's level, so `TitleWithNumber` adds it
     .icon = "Gold",
     .isBestValue = true},
    {.shelf = Good::Mall,
     .id = 303,  // the game opens a panel for it, where the player chooses the bag and pays
     .costs = {{Gems, 100}},
     .tab = ConsumableTab,
     .title = "#Inventory Expansion",
     .icon = "bag",
     .text = "Adds a page to a bag of your choice.",
     .isBestValue = true},
    // Draws. `onBought` adds what was drawn to the sale.
    {.shelf = Good::Mall,
     .id = 13,
     .costs = {{Gems, 50}},
     .tab = CompanionTab,
     .title = "1#Companion",
     .icon = "companion",
     .text = "A friend with at least three stars.",
     .onBought = [](Deal& deal, Sale& sale) { DrawCompanions(deal, sale, {.count = 1, .minStars = 3}); }},
    {.shelf = Good::Mall,
     .id = 14,
     .costs = {{Gems, 450}},
     .tab = CompanionTab,
     .title = "10#Companions",
     .icon = "companion",
     .text = "Ten friends with at least three stars.",
     .isBestValue = true,
     .onBought = [](Deal& deal, Sale& sale) { DrawCompanions(deal, sale, {.count = 10, .minStars = 3}); }},
    {.shelf = Good::Mall,
     .id = 15,
     .costs = {{Gems, 900}},
     .tab = CompanionTab,
     .title = "10#Companions",
     .icon = "companion",
     .text = "Ten friends with at least four stars.",
     .onBought = [](Deal& deal, Sale& sale) { DrawCompanions(deal, sale, {.count = 10, .minStars = 4}); }},
    {.shelf = Good::Mall,
     .id = 42,
     .costs = {{Gems, 140}},
     .tab = PieceTab,
     .title = "5#Equipments",
     .icon = "sword",
     .text = "Gear to match your level, up to level 74.",
     .isBestValue = true,
     .onBought = DrawFivePieces},
    // Packs of gold for high levels. Without a tab, the mall does not list them.
    {.shelf = Good::Mall, .id = 311, .costs = {{Gems, 25}}, .gives = {{Gold, 250'000}}},
    {.shelf = Good::Mall, .id = 312, .costs = {{Gems, 40}}, .gives = {{Gold, 500'000}}},
    {.shelf = Good::Mall, .id = 313, .costs = {{Gems, 80}}, .gives = {{Gold, 1'000'000}}},
});
constexpr int firstPackId = 311, lastPackId = 313, minPackLevel = 75;
// Draws have scripts of their own for buying, whose answers tell what was drawn.
constexpr int firstDrawId = 13, lastDrawId = 15, pieceDrawId = 42;

static const MaterialKind& FindMaterial(const std::string& name) {
    for (auto& kind : Catalogue::Materials())
        if (kind.name == name) return kind;
    engine::Fail("shop.json sells \"" + name + "\", which is no material");
}
// Returns the tab that shows a material which is not sold in bundles.
static Tab TabOf(const MaterialKind& kind) {
    bool isFusionStone = kind.type >= MaterialKind::Fusion && kind.type <= MaterialKind::BestFusion;
    bool isCommon = kind.type == MaterialKind::Ticket || kind.type == MaterialKind::Shield || isFusionStone;
    return isCommon ? ConsumableTab : TokenTab;
}
static Good MaterialForSale(int id, const std::string& name, int price) {
    const MaterialKind& kind = FindMaterial(name);
    bool isInBundles = price < bundlePriceLimit;
    return {.shelf = Good::Mall,
            .id = id,
            .costs = {{Gems, price}},
            .gives = {{kind.id}},
            .maxPerDay = isInBundles ? bundlesPerDay * piecesPerBundle : 0,
            .tab = isInBundles ? MaterialTab : TabOf(kind),
            .title = "#" + name,  // the list puts a number before the "#"
            .icon = name,
            .text = kind.description,
            .isBestValue = name == "Daily Dungeon Ticket"};
}
// Materials that panels offer to buy when the player has too few. The game reads the same table.
static std::vector<Good> ReadMaterialsForSale() {
    enum Column { Id, Name, Price = 3 };
    std::vector<Good> all;
    auto rows = ReadTopicTables("shop")["itemNewListGroup"];
    for (int i = 1; i < rows.Count(); i++) {  // the first row names the columns
        Good good = MaterialForSale(rows[i][Id].AsInt(), rows[i][Name].AsText(), rows[i][Price].AsInt());
        if (std::ranges::count(all, good.title, &Good::title))
            engine::Fail("shop.json sells \"" + good.icon + "\" twice");
        all.push_back(std::move(good));
    }
    return all;
}
static const bool materialsRegistered = Goods::Add(ReadMaterialsForSale);

// Returns the title with the number that stands before its "#".
static std::string TitleWithNumber(const Good& good, const Character& buyer) {
    if (good.tab == GoldTab) return std::to_string(good.gives[0].For(buyer).count) + good.title;
    if (good.tab == MaterialTab) return std::to_string(piecesPerBundle) + good.title;
    return good.title;
}
static Json GoodToJson(Deal& deal, const Good& good) {
    constexpr int diamonds = 2;
    int soldAtOnce = good.tab == MaterialTab ? piecesPerBundle : 1;
    Json row;
    row["ItemMall_ID"] = good.id;
    row["ItemMall_TypeID"] = good.tab;
    row["Title"] = TitleWithNumber(good, deal.character);
    row["Client_Icon"] = good.icon;
    row["Currency_ID"] = diamonds;
    row["Amount"] = Goods::Price(good.costs[0], deal.character, soldAtOnce);
    row["isBestValue"] = good.isBestValue ? 1 : 0;
    row["Icon_BG"] = "";
    row["Description"] = good.text.empty() ? "Description" : good.text;
    row["dayBuyCount"] = Goods::CountLeftToday(deal, good) / soldAtOnce;  // left, in spite of the name
    row["dayLimit"] = good.maxPerDay / soldAtOnce;
    return row;
}

SCRIPT("ItemMall_SP/Shop/renew_ItemMall_DataList", "itemMallDateList") {
    Deal deal(call);
    call.answer["dataList"] = Json::Array();
    for (auto& good : Goods::On(Good::Mall))
        if (good.tab) call.answer["dataList"].Add(GoodToJson(deal, good));
}

static Sale Buy(Deal& deal, int id, int count) { return Goods::Buy(deal, Good::Mall, id, count); }

// Returns the requested good. Refuses draws, and packs of gold for characters of a low level.
static const Good& RequestedGood(ScriptCall& call, const Character& buyer) {
    constexpr int tooEarly = -37;
    int id = call.Number("prodid");
    bool isPack = id >= firstPackId && id <= lastPackId;
    if (isPack && buyer.level < minPackLevel) call.Refuse(tooEarly);
    bool isDraw = (id >= firstDrawId && id <= lastDrawId) || id == pieceDrawId;
    const Good* good = Goods::Find(Good::Mall, id);
    if (!good || isDraw) call.Refuse(Goods::badRequest);
    return *good;
}
static void SendBundles(ScriptCall& call, Deal& deal, const Good& good, int bundles) {
    if (good.tab != MaterialTab || bundles < 1 || bundles > bundlesPerDay) call.Refuse(Goods::badRequest);
    Mails::Send(call.store, deal.character,
                {.title = "From the mall",
                 .text = "Here's what you bought.",
                 .parcel = Buy(deal, good.id, bundles * piecesPerBundle)});
}

SCRIPT("ItemMall_SP/Shop/renew_ItemMall_Buy", "buyItem") {
    Deal deal(call);
    const Good& good = RequestedGood(call, deal.character);
    int count = call.Number("count");
    bool comesByMail = call.Number("sendMail");
    if (comesByMail)
        SendBundles(call, deal, good, count);
    else
        deal.GiveAll(Buy(deal, good.id, count));
    RegenerateStamina(deal.character);
    deal.SaveAndAnswer(MaterialBag);
    Json& answer = call.answer;
    answer["gold"] = deal.character.gold;
    answer["diamond"] = deal.character.gems;
    answer["stamina"] = deal.character.stamina;
    answer["pointCheck"] = ClaimableGiftsToJson(deal.counters, deal.character);
}

SCRIPT("ItemMall_SP/Shop/renew_ItemMall_Buy_Companion", "buyCompanion") {
    Deal deal(call);
    int id = call.Number("prodID");
    if (id < firstDrawId || id > lastDrawId) call.Refuse(Goods::badRequest);
    Sale sale = Buy(deal, id, 1);
    deal.GiveAll(sale);
    std::string names, grades;
    for (auto& amount : sale.amounts) {
        auto* kind = Catalogue::Find(Catalogue::Companions(), amount.kind);
        names += (names.empty() ? "" : ",") + std::string(kind->name);
        grades += (grades.empty() ? "" : ",") + std::to_string(kind->grade);
    }
    deal.SaveAndAnswer();
    call.answer["dispName"] = names;
    call.answer["dispGrade"] = grades;
    if (sale.amounts.size() == 1) {
        call.answer["name"] = names;
        call.answer["grade"] = std::stoi(grades);
    }
}

SCRIPT("ItemMall_SP/Shop/renew_ItemMall_Buy_Equipment_Gacha", "buyEquipmentGacha") {
    Deal deal(call);
    if (call.Number("prodID") != pieceDrawId) call.Refuse(Goods::badRequest);
    Sale sale = Buy(deal, pieceDrawId, 1);
    Mails::GiveOrSendByMail(deal, sale, "From the mall");  // a refusal would undo draws until all are of one kind
    const char* keys[] = {"dispName", "dispGrade", "dispInventoryType", "dispTierInfo"};
    std::string lists[std::size(keys)];
    for (auto& piece : sale.things.pieces) {
        auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind);
        std::string values[] = {kind->name, std::to_string(piece.grade), kind->IsWeapon() ? "1" : "2", "0"};
        for (std::size_t i = 0; i < std::size(lists); i++) lists[i] += (lists[i].empty() ? "" : ",") + values[i];
    }
    deal.SaveAndAnswer();
    for (std::size_t i = 0; i < std::size(lists); i++) call.answer[keys[i]] = lists[i];
}

SCRIPT("ItemMall_SP/Shop/renew_ItemMall_GetCostumeStats", "getCostumeStats") { Players::Of(call); }

}  // namespace sandbox
