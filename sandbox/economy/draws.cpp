// Draws for gold, diamonds, tickets or things that bosses leave. The more one has drawn, the better the chances are.
#include "sandbox/economy/DrawPools.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

enum DrawKind { Weapons, Armor, Jewels, Companions, Followers, Argos, Golem, DrawKinds };
constexpr int ticket = 854, horn = 574, golemFragment = 847, drawsPerGrade = 20;
constexpr double clearsForOneDraw = 6, clearsForFiveDraws = 28;

struct DrawKindInfo {  // a kind of draw
    const char *title, *icon;
    int grades;  // how many grades the gauge has; after the last one it stays full
    // the ids of the goods for one draw and for several, and how many draws the latter brings
    int singleId, severalId, severalCount;
};
constexpr DrawKindInfo drawKinds[] = {  // in the order of `DrawKind`
    {"Weapon draw", "Lottery_Weapon", 14, 1, 2, 5},       {"Armor draw", "Lottery_Armor", 14, 4, 5, 5},
    {"Accessory draw", "Lottery_Accessory", 9, 8, 3, 5},  {"Companion draw", "Lottery_Companion", 14, 16, 11, 10},
    {"Follower draw", "Lottery_Follower", 14, 23, 24, 5}, {"Argos' pocket", "Lottery_Argos", 14, 17, 18, 5},
    {"Golem's pocket", "Lottery_Golem", 14, 19, 20, 5}};

static std::string DrawCounterKey(int draw) { return "draw/" + std::to_string(draw); }

// --- One result

struct Rank {  // one of the results that a draw can have
    const char* name;
    int chance;  // in tenths of a percent
};
// Returns what a draw of this kind can bring, the commonest first.
static const std::vector<Rank>& RanksOf(int draw) {
    // name, chance in tenths of a percent; in the order of `DrawKind`
    static const std::vector<Rank> ranks[] = {
        // Weapons: with how many upgrades the piece comes
        {{"As found", 400}, {"+1", 300}, {"+2", 200}, {"Max", 100}},
        // Armor
        {{"As found", 400}, {"+1", 300}, {"+2", 200}, {"Max", 100}},
        // Jewels
        {{"Normal", 450}, {"Rare", 330}, {"Unique", 160}, {"Legendary", 50}, {"Myth", 10}},
        // Companions
        {{"3 stars", 500}, {"4 stars", 350}, {"5 stars", 120}, {"6 stars", 25}, {"7 stars", 5}},
        // Followers
        {{"Tin Snail", 350},
         {"Candle Moth", 250},
         {"Kite Fish", 180},
         {"Cloud Bear", 120},
         {"Moon Fox", 70},
         {"Star Dragon", 30}},
        // Argos
        {{"Fusion Stone Shard", 400},
         {"Fusion Stone", 300},
         {"Breakthrough Stone", 150},
         {"Reinforced Fusion Stone", 100},
         {"sage stone", 50}},
        // Golem
        {{"Spirit Iron", 400},
         {"Red Magic Stone", 300},
         {"Ultimate stone", 150},
         {"Bright Red Magic Stone", 100},
         {"Ultimate Fusion Stone", 50}}};
    return ranks[draw];
}
static int ChanceOf(int draw, int grade, std::size_t rank) {  // each grade moves 2 % from the first rank to the second
    constexpr int shiftPerGrade = 20;
    int common = RanksOf(draw)[0].chance,
        moved = std::min(common, shiftPerGrade * std::min(grade, drawKinds[draw].grades));
    int chance = RanksOf(draw)[rank].chance;
    if (rank == 0) return chance - moved;
    return rank == 1 ? chance + moved : chance;
}
static int DrawRank(Deal& deal, int draw) {
    constexpr int sumOfChances = 1000;
    int drawn = deal.Pick(sumOfChances), grade = deal.counters[DrawCounterKey(draw)] / drawsPerGrade;
    std::size_t rank = 0, last = RanksOf(draw).size() - 1;
    while (rank < last && drawn >= ChanceOf(draw, grade, rank)) {
        drawn -= ChanceOf(draw, grade, rank);
        rank++;
    }
    return int(rank);
}

constexpr int maxPieceLevel = 74;  // the highest level that counts for drawn pieces and their price
static Character WithCappedLevel(Character by) {
    by.level = std::min(by.level, maxPieceLevel);
    return by;
}
// Returns the character's real level from the store, because `BuyForShownPrice` changes the one in `deal`.
static double LevelForPieces(Deal& deal) {
    auto& payer = deal.character;
    Character stored = Players::FindByNameAndNumber(deal.store, payer.name, payer.number).value_or(payer);
    return std::min(stored.level, maxPieceLevel);
}
static void UpgradeByRank(OwnedPiece& piece, int rank) {
    constexpr int fullyUpgraded = 3;  // the rank "Max"; the others are the number of upgrades
    int maxUpgrades = Belongings::MaxUpgrades(piece);
    int upgrades = rank == fullyUpgraded ? maxUpgrades : std::min(rank, maxUpgrades);
    while (piece.upgrade < upgrades) {
        piece.strength *= Belongings::UpgradeMultiplier(piece);
        piece.upgrade++;
    }
}
static OwnedPiece DrawPiece(Deal& deal, int draw) {
    constexpr int weapon = 1, firstArmor = 2, kindsOfArmor = 4;  // the places where pieces are worn
    double level = LevelForPieces(deal);
    int place = draw == Weapons ? weapon : firstArmor + deal.Pick(kindsOfArmor);
    auto& kind = Catalogue::BestPieceFor(place, level);
    auto piece = Belongings::New<OwnedPiece>(deal.store, kind.id);
    piece.strength = Catalogue::StrengthAt(kind, level);
    UpgradeByRank(piece, DrawRank(deal, draw));
    return piece;
}

static Amount DrawThing(Deal& deal, int draw) {
    constexpr int fewestStars = 3, firstFollower = 1161;
    // one for each rank of the draw
    constexpr Amount fromArgos[] = {{682, 10}, {683, 5}, {798, 1}, {684, 3}, {799, 1}};
    constexpr Amount fromGolem[] = {{888, 5}, {671, 10}, {889, 1}, {675, 5}, {686, 1}};
    int rank = DrawRank(deal, draw);
    switch (draw) {
        case Jewels:  // the rank is the accessory's grade
            return {DrawPools::PickLeastDrawn(deal, Catalogue::Accessories(), rank)};
        case Companions:
            return {DrawPools::PickLeastDrawn(deal, Catalogue::Companions(), fewestStars + rank)};
        case Followers:
            return {firstFollower + rank};
        default:
            return draw == Argos ? fromArgos[rank] : fromGolem[rank];
    }
}
static void DrawOne(Deal& deal, Sale& sale, int draw) {
    if (draw == Weapons || draw == Armor)
        sale.things.pieces.push_back(DrawPiece(deal, draw));
    else
        sale.amounts.push_back(DrawThing(deal, draw));
}

template <int draw, int count>
static void Draw(Deal& deal, Sale& sale) {
    for (int i = 0; i < count; i++) {
        DrawOne(deal, sale, draw);
        deal.counters[DrawCounterKey(draw)]++;
    }
}

// --- Prices

static Good At(int id, Amount price, void (*draw)(Deal&, Sale&)) {
    return {.shelf = Good::Draws, .id = id, .costs = {price}, .onBought = draw};
}
static const bool drawsRegistered = Goods::Add({At(1, Clears(clearsForOneDraw), Draw<Weapons, 1>),
                                                At(2, Clears(clearsForFiveDraws), Draw<Weapons, 5>),
                                                At(4, Clears(clearsForOneDraw), Draw<Armor, 1>),
                                                At(5, Clears(clearsForFiveDraws), Draw<Armor, 5>),
                                                At(8, {Gems, 30}, Draw<Jewels, 1>),
                                                At(3, {Gems, 140}, Draw<Jewels, 5>),
                                                At(16, {Gems, 50}, Draw<Companions, 1>),
                                                At(11, {Gems, 450}, Draw<Companions, 10>),
                                                At(23, {Gems, 60}, Draw<Followers, 1>),
                                                At(24, {Gems, 280}, Draw<Followers, 5>),
                                                At(17, {horn, 1}, Draw<Argos, 1>),
                                                At(18, {horn, 5}, Draw<Argos, 5>),
                                                At(19, {golemFragment, 3}, Draw<Golem, 1>),
                                                At(20, {golemFragment, 14}, Draw<Golem, 5>),
                                                At(108, {ticket, 1}, Draw<Jewels, 1>),
                                                At(103, {ticket, 5}, Draw<Jewels, 5>),
                                                At(116, {ticket, 1}, Draw<Companions, 1>),
                                                At(111, {ticket, 10}, Draw<Companions, 10>),
                                                At(123, {ticket, 1}, Draw<Followers, 1>),
                                                At(124, {ticket, 5}, Draw<Followers, 5>)});

static void AnswerWithDrawGrade(Json& answer, Counters& counters, int draw, const char* level) {
    int drawn = counters[DrawCounterKey(draw)], grade = drawn / drawsPerGrade;
    bool isFull = grade >= drawKinds[draw].grades;
    answer[level] = isFull ? 0 : grade + 1;
    answer["curCnt"] = isFull ? drawsPerGrade : drawn % drawsPerGrade;
    answer["maxCnt"] = drawsPerGrade;
}

constexpr const char *priceLevelKey = "draws/level",  // the level for which the game was told the prices in gold
    *drawnTodayKey = "today/drawn pieces";
constexpr int maxPiecesPerDay = 5;
static bool IsLimitedPerDay(int draw) { return draw == Weapons || draw == Armor; }
static void AnswerWithDrawsLeft(Json& answer, Counters& counters, int draw) {
    if (!IsLimitedPerDay(draw)) return;
    answer["leftToday"] = std::max(0, maxPiecesPerDay - counters[drawnTodayKey]);
    answer["today"] = counters.day;
}

static Json ChancesToJson(int draw, int grade) {  // in percent, one for each rank
    Json chances = Json::Array();
    for (std::size_t rank = 0; rank < RanksOf(draw).size(); rank++) chances.Add(ChanceOf(draw, grade, rank) / 10.);
    return chances;
}
static Json PriceToJson(int goodId, int draws, const Character& buyer) {
    const Amount& price = Goods::Find(Good::Draws, goodId)->costs[0];
    bool takesTickets = price.kind == Gems;  // one for each draw, instead of the diamonds
    Json row;
    row["itemID"] = goodId;
    row["amount"] = price.For(WithCappedLevel(buyer)).count;
    row["needItem"] = price.ClientItemId();
    row["cnt"] = draws;
    row["ticketCount"] = takesTickets ? draws : 0;
    return row;
}
static Json DrawToJson(int draw, Counters& counters, const Character& buyer) {
    auto& info = drawKinds[draw];
    Json row;
    row["item_Type"] = draw + 1;
    row["title"] = info.title;
    row["icon"] = info.icon;
    AnswerWithDrawGrade(row, counters, draw, "level");
    AnswerWithDrawsLeft(row, counters, draw);
    for (auto& rank : RanksOf(draw)) row["rateNames"].Add(rank.name);
    for (int grade = 0; grade <= info.grades; grade++) row["rates"].Add(ChancesToJson(draw, grade));
    row["list"].Add(PriceToJson(info.singleId, 1, buyer));
    row["list"].Add(PriceToJson(info.severalId, info.severalCount, buyer));
    return row;
}

ENTRY_PART {
    Counters counters = Counters::Of(call.store, character);
    counters[priceLevelKey] = character.level;
    counters.Save(call.store, character);
    for (int draw = 0; draw < DrawKinds; draw++) call.answer["gachaLevel"].Add(DrawToJson(draw, counters, character));
}

template <class Kind>
static void AnswerDrawnItem(Json& answer, const Kind& kind, int type, int grade, std::int64_t count,
                            int accessory = 0) {
    answer["itemName"].Add(std::string(kind.name));
    answer["itemGrade"].Add(grade);
    answer["itemType"].Add(type);
    answer["itemAccType"].Add(accessory);
    answer["itemTier"].Add(std::min(grade, 4));
    answer["itemCount"].Add(std::to_string(count));
}

enum TypeInAnswer { WeaponType = 1, ArmorType, CompanionType, MaterialType = 5, AccessoryType, CostumeType = 8 };

static void AnswerWithDrawnPiece(Json& answer, const OwnedPiece& piece) {
    auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind);
    AnswerDrawnItem(answer, *kind, kind->IsWeapon() ? WeaponType : ArmorType, kind->grade, 1);
    answer["itemUpgrade"].Add(piece.upgrade);
    answer["itemMaxUpgrade"].Add(Belongings::MaxUpgrades(piece));
}
static void AnswerWithDrawnThing(Json& answer, const Amount& drawn) {
    if (auto* kind = Catalogue::Find(Catalogue::Accessories(), drawn.kind))
        AnswerDrawnItem(answer, *kind, AccessoryType, kind->grade + 1, 1, kind->type);
    if (auto* kind = Catalogue::Find(Catalogue::Companions(), drawn.kind))
        AnswerDrawnItem(answer, *kind, CompanionType, kind->grade, 1);
    if (auto* kind = Catalogue::Find(Catalogue::Costumes(), drawn.kind))
        AnswerDrawnItem(answer, *kind, CostumeType, kind->grade, 1);
    if (auto* kind = Catalogue::Find(Catalogue::Materials(), drawn.kind))
        AnswerDrawnItem(answer, *kind, MaterialType, 1, drawn.count);
}

// Returns which draw the player buys with this good.
static int RequestedDraw(ScriptCall& call, int goodId) {
    for (int draw = 0; draw < DrawKinds; draw++)
        if (drawKinds[draw].singleId == goodId || drawKinds[draw].severalId == goodId) return draw;
    call.Refuse(Goods::badRequest);
}
// Counts the pieces that are drawn now. Refuses if they are too many for one day, or the character's level is too low.
static void CountDrawnPieces(ScriptCall& call, Deal& deal, int count) {
    constexpr int levelTooLow = -37, minLevel = 10;
    if (deal.character.level < minLevel) call.Refuse(levelTooLow);
    int& today = deal.counters[drawnTodayKey];
    today += count;
    if (today > maxPiecesPerDay) call.Refuse(Goods::soldOut);
}
static int LevelOfShownPrice(Deal& deal) {
    int levelAtEntry = deal.counters[priceLevelKey];  // 0: the game has not asked for the prices
    return std::min(levelAtEntry ? levelAtEntry : deal.character.level, maxPieceLevel);
}
// Buys a draw. Pieces cost gold, and more at higher levels. So a player who has gained a level since the game showed
// the price still pays as for his old level.
static Sale BuyForShownPrice(Deal& deal, int draw, int goodId) {
    const int realLevel = deal.character.level;
    bool dependsOnLevel = IsLimitedPerDay(draw);
    if (dependsOnLevel) deal.character.level = LevelOfShownPrice(deal);
    Sale sale = Goods::Buy(deal, Good::Draws, goodId);
    deal.character.level = realLevel;
    return sale;
}

static void GiveDrawn(Deal& deal, const Sale& sale, int draw) {
    if (draw == Argos || draw == Golem)  // a refusal would undo the draws that do not fit, until one does
        Mails::GiveOrSendByMail(deal, sale, drawKinds[draw].title);
    else
        deal.GiveAll(sale);
}

// Draws things at random, once or several times, for gold, diamonds, tickets or what bosses leave.
SCRIPT("ItemMall_SP/Shop/gachaProcess", "gachaProcess") {
    constexpr int ticketIdOffset = 100;
    Deal deal(call);
    int id = call.Number("item_id"), draw = RequestedDraw(call, id);
    int count = id == drawKinds[draw].singleId ? 1 : drawKinds[draw].severalCount;
    if (IsLimitedPerDay(draw)) CountDrawnPieces(call, deal, count);  // refuses if there are too many
    bool paysWithTickets = call.Number("useTicket");
    Sale sale = BuyForShownPrice(deal, draw, paysWithTickets ? id + ticketIdOffset : id);
    for (auto& piece : sale.things.pieces) AnswerWithDrawnPiece(call.answer, piece);
    for (auto& amount : sale.amounts) AnswerWithDrawnThing(call.answer, amount);
    GiveDrawn(deal, sale, draw);
    AnswerWithDrawGrade(call.answer, deal.counters, draw, "gachaLevel");
    AnswerWithDrawsLeft(call.answer, deal.counters, draw);
    deal.SaveAndAnswer(MaterialBag);
    call.answer["gold"] = std::to_string(deal.character.gold);
    call.answer["dia"] = deal.character.gems;
    call.answer["stamina"] = deal.character.stamina;
}

}  // namespace sandbox
