// Companions: strengthening one with others, evolving two of a kind into one of the next grade, and the book of all
// kinds.
#include <cmath>

#include "sandbox/core/Tables.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"
#include "sandbox/items/LevelCurve.h"
#include "sandbox/items/smith/Smith.h"

namespace sandbox {

constexpr int badRequest = -10, maxUpgrades = Belongings::maxCompanionUpgrades, lifeFragment = 720;

static const CompanionKind& KindOf(const OwnedCompanion& companion) {
    return *Catalogue::Find(Catalogue::Companions(), companion.kind);
}

// --- Strengthening: each companion that is used up is one attempt

static std::int64_t StepPrice(int grade, int upgrade) {  // as the game shows it
    constexpr int each[] = {0, 1000, 2500, 5000, 5000, 7500};
    if (grade == 6) return 30000 * grade + 713400LL * upgrade + 683400;
    return grade < int(std::size(each)) ? std::int64_t(grade + upgrade) * each[grade] : 0;
}

static void PowersToJson(Json& answer, const CompanionPower& before, const CompanionPower& after, int level) {
    answer["disp_base_hp"].Add(before.hp);
    answer["disp_up_hp"].Add(after.hp);
    answer["disp_base_def"].Add(before.defense);
    answer["disp_up_def"].Add(after.defense);
    answer["disp_base_atkmin"].Add(before.attackMin);
    answer["disp_up_atkmin"].Add(after.attackMin);
    answer["disp_base_atkmax"].Add(before.attackMax);
    answer["disp_up_atkmax"].Add(after.attackMax);
    double duelFactor = LevelCurve::CompanionPvpDamageFactor(level);
    answer["disp_up_pvp_atkmin"].Add(after.attackMin * duelFactor);
    answer["disp_up_pvp_atkmax"].Add(after.attackMax * duelFactor);
    answer["disp_base_critrate"].Add(before.critical);
    answer["disp_up_critrate"].Add(after.critical);
}

// Returns the ids of the companions that are to be used up.
static std::vector<int> RequestedMaterials(ScriptCall& call) {
    constexpr int most = 5;
    std::vector<int> ids;
    for (int i = 1; i <= most; i++)
        if (int id = call.Number("mat" + std::to_string(i))) ids.push_back(id);
    return ids;
}
// Call it before the first try: a refusal after that would undo failed tries.
static void RefuseBadMaterials(ScriptCall& call) {
    Deal deal(call);
    deal.Companion("main");
    for (int id : RequestedMaterials(call)) deal.UseUp(deal.own.companions, id);
}

struct UpgradeAttempt {
    enum State { TooPoor, Tried, AlreadyHighest };  // as the game knows them
    State state;
    std::int64_t price;
    bool success = false;
    bool HasFailed() const { return state == Tried && !success; }
};
static UpgradeAttempt::State StateOfAttempt(const Deal& deal, const OwnedCompanion& companion, std::int64_t price) {
    if (companion.upgrade >= maxUpgrades) return UpgradeAttempt::AlreadyHighest;
    return deal.character.gold < price ? UpgradeAttempt::TooPoor : UpgradeAttempt::Tried;
}
static double UpgradeChance(const CompanionKind& companion, const CompanionKind& material) {
    constexpr double chances[] = {1, .5, .25, .15, .1, .05, .05};  // by how many stars the material has less
    return chances[std::max(0, companion.grade - material.grade)];
}

// Uses up the material for a chance of one more upgrade. If no attempt is possible, the material and the gold stay.
static UpgradeAttempt TryUpgrade(Deal& deal, OwnedCompanion& companion, int materialId) {
    std::int64_t price = StepPrice(KindOf(companion).grade, companion.upgrade);
    UpgradeAttempt attempt{StateOfAttempt(deal, companion, price), price};
    if (attempt.state != UpgradeAttempt::Tried) return attempt;
    const OwnedCompanion& material = deal.UseUp(deal.own.companions, materialId);
    deal.Pay(price);
    attempt.success = deal.Luck(UpgradeChance(KindOf(companion), KindOf(material)));
    if (attempt.success) companion.upgrade++;
    return attempt;
}
static void AttemptToJson(Json& answer, const UpgradeAttempt& attempt, std::int64_t goldLeft) {
    answer["disp_chance"].Add(1);
    answer["disp_isOk"].Add(int(attempt.state));
    answer["SuccOrFail"].Add(attempt.success ? 0 : 1);
    answer["disp_price"].Add(attempt.price);
    answer["disp_curGold"].Add(goldLeft);
}

// Uses up other companions; each is one attempt to give the main one an upgrade.
static void Strengthen(ScriptCall& call) {
    Deal deal(call);
    OwnedCompanion& companion = deal.Companion("main");
    std::vector<int> materials = RequestedMaterials(call);
    if (companion.upgrade >= maxUpgrades || materials.empty()) call.Refuse(badRequest);
    RefuseBadMaterials(call);
    call.answer["disp_curGold"].Add(deal.character.gold);  // the gold before the first attempt
    int failures = 0;
    for (int material : materials) {
        CompanionPower before = Belongings::PowerOf(companion);
        UpgradeAttempt attempt = TryUpgrade(deal, companion, material);
        if (attempt.HasFailed()) failures++;
        AttemptToJson(call.answer, attempt, deal.character.gold);
        PowersToJson(call.answer, before, Belongings::PowerOf(companion), companion.level);
    }
    if (failures) deal.Give(lifeFragment, failures);  // each failure leaves one life fragment
    deal.counters["today/strengthened"]++;            // for the daily missions
    deal.SaveAndAnswer(CompanionBag | AccessoryBag | MaterialBag);
}

// --- Strengthening at once: diamonds bring the highest upgrade, without materials and luck

static int DiamondsForAllUpgrades(const OwnedCompanion& companion) {
    constexpr int forEachStarAndUpgrade = 60;
    int missingUpgrades = std::max(0, maxUpgrades - companion.upgrade);
    return forEachStarAndUpgrade * KindOf(companion).grade * missingUpgrades;
}
static void ValuesToJson(Json& result, const OwnedCompanion& companion) {
    CompanionPower power = Belongings::PowerOf(companion);
    double duelFactor = LevelCurve::CompanionPvpDamageFactor(companion.level);
    result["Attack_Min"] = power.attackMin;
    result["Attack_Max"] = power.attackMax;
    result["PvP_ATK_MIN"] = power.attackMin * duelFactor;
    result["PvP_ATK_MAX"] = power.attackMax * duelFactor;
    result["Defense"] = power.defense;
    result["HP"] = power.hp;
    result["Crit_Rate"] = power.critical;
    result["Upgrade_Level"] = companion.upgrade;
}

// The game calls this twice: first it only asks for the price and the new values, then it buys the upgrades.
static void BuyAllUpgrades(ScriptCall& call) {
    Deal deal(call);
    OwnedCompanion& companion = deal.Companion("inventoryId");
    int diamonds = DiamondsForAllUpgrades(companion);
    bool hasAllUpgrades = diamonds == 0;
    if (hasAllUpgrades) call.Refuse(badRequest);
    companion.upgrade = maxUpgrades;
    Json& result = call.answer["result"];
    ValuesToJson(result, companion);
    call.answer["needDia"] = diamonds;
    bool onlyAsks = call.Number("need");
    if (onlyAsks) return;  // without saving the upgrades
    deal.PayDiamonds(diamonds);
    deal.counters["today/strengthened"]++;  // for the daily missions
    deal.SaveAndAnswer(CompanionBag);
    result["playerDia"] = deal.character.gems;
}

// --- Evolution

constexpr int maxEvolvingGrade = 4;  // companions with more stars do not evolve

namespace {
struct Evolution {
    int result = 0, stoneCount = 0;  // result: the kind that the companion becomes
    std::string stoneName;
};
}  // namespace
static Evolution EvolutionOf(const CompanionKind& kind) {  // its `result` is 0 if the table has none
    static const auto rows = ReadTopicTables("companions")["Companion_EvolveHighGrade"];
    for (int i = 1; i < rows.Count(); i++)
        if (rows[i][2].AsInt() == kind.id) return {rows[i][0].AsInt(), rows[i][5].AsInt(), rows[i][4].AsText()};
    return {};
}

static bool CanEvolve(const OwnedCompanion& companion) {
    const CompanionKind& kind = KindOf(companion);
    if (companion.upgrade < maxUpgrades || kind.grade > maxEvolvingGrade) return false;
    return kind.grade == 1 || EvolutionOf(kind).result;  // with one star, what it becomes is drawn
}

static int PriceOfCopy(const OwnedCompanion& companion) {  // in diamonds
    int stars = KindOf(companion).grade;
    return 60 * stars * stars;
}

static void Copy(ScriptCall& call) {
    Deal deal(call);
    OwnedCompanion& companion = deal.Companion("inventoryId");
    // A copy is only of use for evolving, which needs a second companion of the same kind.
    if (!CanEvolve(companion)) call.Refuse(badRequest);
    call.answer["needDia"] = PriceOfCopy(companion);
    bool onlyAsks = call.Number("need") == 1;
    if (onlyAsks) return;
    if (deal.Room(CompanionBag) < 1) call.Refuse(Parcel::BagFullErrorCode(CompanionBag));
    deal.PayDiamonds(PriceOfCopy(companion));
    OwnedCompanion copy = Belongings::New<OwnedCompanion>(call.store, companion.kind);
    copy.level = companion.level;
    copy.upgrade = companion.upgrade;
    copy.raised = {0, 0, 0, 0};
    deal.own.companions.push_back(copy);
    call.answer["replicationId"] = copy.id;
    call.answer["dia"] = deal.character.gems;
    deal.SaveAndAnswer(CompanionBag);
}

static const bool scriptsRegistered = [] {
    Smith::upgradeScripts[3] = Strengthen;
    Smith::oneTouchUpgradeScripts[3] = BuyAllUpgrades;
    Smith::copies[3] = Copy;
    return true;
}();

// Draws the kind with two stars into which a companion with one star evolves; one of this type, if there is any.
static int PickKindWithTwoStars(Deal& deal, std::string_view type) {
    std::vector<int> kinds, kindsOfType;
    for (auto& kind : Catalogue::Companions()) {
        if (kind.grade != 2) continue;
        kinds.push_back(kind.id);
        if (kind.type == type) kindsOfType.push_back(kind.id);
    }
    if (!kindsOfType.empty()) kinds = kindsOfType;
    return kinds[std::size_t(deal.Pick(int(kinds.size())))];
}

static void UseEvolutionStones(Deal& deal, const Evolution& evolution) {  // refuses if there are too few
    for (auto& material : Catalogue::Materials())
        if (material.name == evolution.stoneName) deal.Use(material.id, evolution.stoneCount);
}

static std::int64_t EvolutionPrice(const CompanionKind& kind) {
    static const auto prices = ReadTopicTables("companions")["Companion_EvolveGoldInfo"];
    return prices[kind.grade][0].AsLong();  // the first row names the column
}
static OwnedCompanion Evolved(Store& store, const OwnedCompanion& companion, int kind) {
    OwnedCompanion evolved = Belongings::New<OwnedCompanion>(store, kind);
    evolved.level = companion.level;
    evolved.raised = companion.raised;
    evolved.upgrade = maxUpgrades - 1;
    return evolved;
}
// Both companions stay, but gold and stones are gone. In `deal`, the second companion is used up already, so this saves
// another deal.
static void SaveFailedEvolution(ScriptCall& call, const Deal& deal) {
    constexpr int failed = -69;
    Deal onlyCosts(call);
    onlyCosts.character = deal.character;
    onlyCosts.own.materials = deal.own.materials;
    call.answer["retCode"] = failed;
    onlyCosts.SaveAndAnswer(MaterialBag | PotionBag);
}

// Turns two equal companions into one with another star.
SCRIPT("Generate_Items/CompanionEvolve/renew_Evolving_Companion2", "evolving_companion") {
    constexpr double chances[] = {0, 1, 1, .8, .6};  // by the companion's stars
    Deal deal(call);
    OwnedCompanion& companion = deal.Companion("main_inventID");
    const OwnedCompanion& other = deal.UseUp(deal.own.companions, call.Number("recipe_inventID"));
    const CompanionKind& kind = KindOf(companion);
    if (!CanEvolve(companion) || other.kind != companion.kind || other.upgrade < maxUpgrades) call.Refuse(badRequest);
    Evolution evolution = EvolutionOf(kind);
    if (kind.grade == 1) evolution.result = PickKindWithTwoStars(deal, kind.type);
    deal.Pay(EvolutionPrice(kind));
    if (kind.grade >= maxEvolvingGrade) UseEvolutionStones(deal, evolution);
    if (!deal.Luck(chances[kind.grade])) return SaveFailedEvolution(call, deal);
    for (auto& accessory : deal.own.accessories)  // the new companion wears none
        if (accessory.holder == companion.id) accessory.holder = accessory.place = 0;
    companion = Evolved(call.store, companion, evolution.result);
    call.answer["Name"] = KindOf(companion).name;
    call.answer["ID"] = companion.id;
    deal.SaveAndAnswer(CompanionBag | AccessoryBag | MaterialBag | PotionBag);
}

// --- The book of companions

// Returns the second column of the table's first row about this kind of companion; 0 if there is none.
static int LookUp(const char* table, int kind) {
    static const auto tables = ReadTopicTables("companions");
    auto rows = tables[table];
    for (int i = 1; i < rows.Count(); i++)
        if (rows[i][0].AsInt() == kind) return rows[i][1].AsInt();
    return 0;
}
static int TypeNumber(std::string_view type) {
    constexpr const char* types[] = {"Assassin", "Tanker", "Archer", "SupportBuff", "Fighter", "Mage", "SupportDeBuff"};
    return int(std::find(std::begin(types), std::end(types), type) - std::begin(types)) + 1;
}

using TextLists = std::map<std::string, std::string>;  // the game reads lists as "a,b,c"
static void Add(TextLists& lists, const char* key, const std::string& value) {
    auto [list, isFirst] = lists.emplace(key, value);
    if (!isFirst) list->second += "," + value;
}
static void AddCompanions(TextLists& lists) {
    for (auto& kind : Catalogue::Companions()) {
        Add(lists, "Pet_Name", kind.name);
        Add(lists, "Pet_Grade", std::to_string(kind.grade));
        Add(lists, "Value", std::to_string(LookUp("Stage_Drop", kind.id)));
        Add(lists, "Navigation", std::to_string(LookUp("Companion_NavigationData", kind.id)));
        Add(lists, "Pet_type", std::to_string(TypeNumber(kind.type)));
    }
}
static void AddEvolutions(TextLists& lists) {
    enum Column { Main, Required = 2, Stone = 4, StoneCount };
    static const auto rows = ReadTopicTables("companions")["Companion_EvolveHighGrade"];
    auto nameOf = [](int kind) { return Catalogue::Find(Catalogue::Companions(), kind)->name; };
    for (int i = 1; i < rows.Count(); i++) {  // the first row names the columns
        Add(lists, "Main", nameOf(rows[i][Main].AsInt()));
        Add(lists, "Required", nameOf(rows[i][Required].AsInt()));
        Add(lists, "Gemstone", rows[i][Stone].AsText());
        Add(lists, "Required_EvoStone_Count", std::to_string(rows[i][StoneCount].AsInt()));
        Add(lists, "Stage", "0");
    }
}

SCRIPT("Collectibles/renew_Companion", "companion") {
    TextLists lists;
    AddCompanions(lists);
    AddEvolutions(lists);
    for (auto& [key, text] : lists) call.answer[key] = text;
}

// Answers with the companions that only the store has, up to six stars: their names, stars and stages.
SCRIPT("Collectibles/CompanionPremium", "") {
    constexpr int fromStore = 4, maxGrade = 6;
    std::string names, stars, stages;
    for (auto& kind : Catalogue::Companions()) {
        if (LookUp("Companion_NavigationData", kind.id) != fromStore || kind.grade > maxGrade) continue;
        names += (names.empty() ? "" : ",") + std::string(kind.name);
        stars += (stars.empty() ? "" : ",") + std::to_string(kind.grade);
        stages += (stages.empty() ? "" : ".") + std::to_string(LookUp("Stage_Drop", kind.id));
    }
    call.plain = names + "+" + stars + "+" + stages;  // the game splits the stages at "."
}

}  // namespace sandbox
