// Rings and necklaces: making them, strengthening them with others or with charms, changing their options, promoting
// them to the next grade, inheriting upgrades, and puzzles.
#include <span>

#include "sandbox/core/Tables.h"
#include "sandbox/items/AccessoryOptions.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/smith/Smith.h"
#include "sandbox/items/smith/Succession.h"

namespace sandbox {

constexpr int badRequest = -10, materialLack = -22, bagFull = -43;
constexpr int unique = 2, legendary = 3, myth = 4;  // grades count from 0
constexpr int maxUpgrades[] = {5, 10, 15, 20, 20, 20, 20};

static const AccessoryKind& KindOf(const OwnedAccessory& one) {
    return *Catalogue::Find(Catalogue::Accessories(), one.kind);
}

static int FindColumn(const engine::JSONNode& names, const char* column) {
    for (int i = 0; i < names.Count(); i++)
        if (names[i].AsText() == column) return i;
    engine::Fail(std::string("sandbox/tables/accessories.json has no column \"") + column + "\"");
}

// Looks up the upgrade to `level` in the table, and returns the value in this column in tenths, as values have one
// decimal place. Returns 0 if there is no such row.
static int UpgradeTenths(int grade, int level, const char* column) {
    static const auto rows = ReadTopicTables("accessories")["accessoryEventualityReinforceInfo"];
    int place = FindColumn(rows[0], column);
    for (int i = 1; i < rows.Count(); i++)
        if (rows[i][0].AsInt() == grade && rows[i][1].AsInt() == level) return int(rows[i][place].AsDouble() * 10);
    return 0;
}

// The same, without its decimal place.
static int UpgradeValue(int grade, int level, const char* column) { return UpgradeTenths(grade, level, column) / 10; }

static int KindOfStack(Deal& deal, int id) {
    for (auto& stack : deal.own.materials)
        if (stack.id == id) return stack.kind;
    return 0;
}

// --- Strengthening with other accessories

// Returns the ids of the accessories that are to be used up.
static std::vector<int> RequestedMaterials(ScriptCall& call) {
    constexpr int most = 10;
    std::vector<int> ids;
    for (int i = 1; i <= most; i++) {
        std::string field = "tid" + std::to_string(i);
        if (!call.Field(field).empty()) ids.push_back(call.Number(field));
    }
    return ids;
}
static int ExperienceFrom(const OwnedAccessory& material) {
    static const auto rows = ReadTopicTables("accessories")["accessoryUpgradeExp"];
    int row = 1 + KindOf(material).grade;  // the first row names the columns
    return rows[row][1].AsInt();
}
// Turns the accessory's experience into as many upgrades as it is enough for.
static void SpendExperience(OwnedAccessory& accessory) {
    constexpr int experienceForUpgrade[] = {500, 3000, 10000};  // by grade
    int grade = KindOf(accessory).grade;
    int price = experienceForUpgrade[grade], highest = maxUpgrades[grade];
    while (accessory.upgrade < highest && accessory.experience >= price) {
        accessory.experience -= price;
        accessory.upgrade++;
        accessory.strength++;
    }
    if (accessory.upgrade == highest) accessory.experience = 0;  // nothing is left to spend it on
}

// Uses up other accessories. What they give as experience upgrades this one.
SCRIPT("Generate_Items/Blacksmith/MakingAccessories/renew_GetAccessoryReinforce", "AccessoryReinforce") {
    constexpr int goldForEachMaterial = 10000;
    Deal deal(call);
    OwnedAccessory& accessory = deal.Accessory("targetid");
    int grade = KindOf(accessory).grade;
    bool needsCharms = grade > unique;  // these grades have a script of their own
    bool hasAllUpgrades = accessory.upgrade >= maxUpgrades[grade];
    if (needsCharms || hasAllUpgrades) call.Refuse(badRequest);
    std::vector<int> materials = RequestedMaterials(call);
    if (materials.empty()) call.Refuse(materialLack);
    for (int id : materials) accessory.experience += ExperienceFrom(deal.UseUp(deal.own.accessories, id));
    deal.Pay(Smith::ReducedPrice(deal, goldForEachMaterial * int(materials.size())));
    SpendExperience(accessory);
    call.answer["UpgradeLevel"] = accessory.upgrade;
    call.answer["Exp"] = accessory.experience;
    call.answer["Default_Amount"] = accessory.strength;
    deal.SaveAndAnswer(AccessoryBag | MaterialBag);
}

// --- Upgrading with charms

enum Charm { OrdinaryCharm = 563, GoldenCharm = 823, PerfectCharm = 886 };

static void AddUpgrade(OwnedAccessory& accessory) {
    accessory.upgrade++;
    accessory.strength += UpgradeValue(KindOf(accessory).grade, accessory.upgrade, "Stat_Value");
}
// Uses up the charm that the request names, and returns its kind. An ordinary one also takes gold.
static int UseCharm(ScriptCall& call, Deal& deal, const OwnedAccessory& accessory) {
    int charm = KindOfStack(deal, call.Number("charmId"));
    if (charm != OrdinaryCharm && charm != GoldenCharm && charm != PerfectCharm) call.Refuse(materialLack);
    int gold = UpgradeValue(KindOf(accessory).grade, accessory.upgrade + 1, "UpgradeGold");
    if (charm == OrdinaryCharm) deal.Pay(Smith::ReducedPrice(deal, gold));
    deal.Use(charm, 1);
    return charm;
}
// Returns whether a failure can break the accessory. If the player wants to prevent that, uses up a shield.
static bool CanBreak(ScriptCall& call, Deal& deal, const OwnedAccessory& accessory, int charm) {
    constexpr int minFragileUpgrade = 5, shield = 310;
    bool isFragile = accessory.upgrade >= minFragileUpgrade && charm != PerfectCharm;
    bool wantsShield = call.Number("shield");
    if (isFragile && wantsShield) deal.Use(shield, 1);
    return isFragile && !wantsShield;
}
static bool TryUpgrade(Deal& deal, OwnedAccessory& accessory, int charm) {
    double chance = UpgradeTenths(KindOf(accessory).grade, accessory.upgrade + 1, "Success") / 1000.;  // from percent
    bool succeeds = charm == PerfectCharm || deal.Luck(chance);
    if (succeeds) AddUpgrade(accessory);
    return succeeds;
}

// Tries to give an accessory an upgrade, for a charm. A failure can break it.
SCRIPT("Generate_Items/Blacksmith/MakingAccessories/renew_GetAccessoryEventualityReinforce",
       "AccessoryEventualityReinforce") {
    constexpr int failed = -33, destroyed = -34;
    Deal deal(call);
    OwnedAccessory& accessory = deal.Accessory("targetId");
    int grade = KindOf(accessory).grade;
    if (grade < legendary || accessory.upgrade >= maxUpgrades[grade]) call.Refuse(badRequest);
    int charm = UseCharm(call, deal, accessory);
    bool canBreak = CanBreak(call, deal, accessory, charm);
    bool hasFailed = !TryUpgrade(deal, accessory, charm);
    if (hasFailed) call.answer["retCode"] = failed;
    call.answer["UpgradeLevel"] = accessory.upgrade;
    call.answer["Stat"] = accessory.strength;
    call.answer["highOption"] = ImprintsToJson(accessory);
    bool breaks = hasFailed && canBreak && !deal.Luck(2 / 3.);
    if (breaks) {
        call.answer["retCode"] = destroyed;
        std::erase_if(deal.own.accessories, [id = accessory.id](auto& other) { return other.id == id; });
    }
    deal.SaveAndAnswer(AccessoryBag | MaterialBag);
}

// --- Options and imprints: each change draws them anew

static void DrawTypeAndValue(Deal& deal, Line& line, const std::vector<AccessoryOption>& all) {
    constexpr int steps = 100;
    auto& drawn = all[std::size_t(deal.Pick(int(all.size())))];
    line.type = drawn.type;
    line.value = drawn.At(deal.Pick(steps + 1) / double(steps));
}

constexpr const char *forOptions = "1", *forImprints = "2";  // the table's keys
static int OptionPrice(Deal& deal, const char* list, int grade, int tries) {
    static const auto prices = ReadTopicTables("accessories")["AccessoryOptionChangeUseGold"];
    auto rows = prices[list][std::to_string(grade)];
    return int(Smith::ReducedPrice(deal, rows[std::min(tries + 1, rows.Count() - 1)][0].AsInt()));
}

static void DrawNewOptions(Deal& deal, OwnedAccessory& accessory) {
    constexpr int count = 3;
    accessory.lines.resize(count);
    int number = 0;
    for (Line& line : accessory.lines) {
        number++;
        line.number = number;
        DrawTypeAndValue(deal, line, AccessoryOption::OptionsOf(KindOf(accessory)));
    }
}
static void OptionsToJson(Json& answer, const OwnedAccessory& accessory) {
    for (const Line& line : accessory.lines) {
        std::string option = "Option" + std::to_string(line.number);
        answer[option + "_Type"] = line.type;
        answer[option + "_Amount"] = line.value;
    }
}

// Replaces all options of an accessory with new ones, for a scroll and gold.
SCRIPT("Generate_Items/Blacksmith/MakingAccessories/renew_GetGivingOptionsAccessories", "GivingOptionsAccessories") {
    constexpr int ringScroll = 564, amuletScroll = 565;
    Deal deal(call);
    OwnedAccessory& accessory = deal.Accessory("targetid");
    const AccessoryKind& kind = KindOf(accessory);
    bool canHaveOptions = kind.grade >= unique;
    int scroll = kind.IsRing() ? ringScroll : amuletScroll;
    if (!canHaveOptions || call.Number("optionscroll") != scroll) call.Refuse(badRequest);
    deal.Use(scroll, 1);
    deal.Pay(OptionPrice(deal, forOptions, kind.grade, accessory.tries));
    accessory.tries++;  // the price depends on how often the options were changed
    DrawNewOptions(deal, accessory);
    OptionsToJson(call.answer, accessory);
    call.answer["Option_Count"] = accessory.tries;
    deal.SaveAndAnswer(AccessoryBag | MaterialBag);
}

static int DrawImprintGrade(Deal& deal) {
    if (deal.Luck(.1)) return 3;
    return deal.Luck(.33) ? 2 : 1;
}

// Draws the imprints of an accessory anew, for a scroll and gold.
SCRIPT("Generate_Items/Blacksmith/MakingAccessories/HighOptionChange", "HighOptionChange") {
    constexpr int scroll = 834;
    Deal deal(call);
    OwnedAccessory& accessory = deal.Accessory("itemId");
    const AccessoryKind& kind = KindOf(accessory);
    if (kind.grade < myth || accessory.imprints.empty() || accessory.upgrade < accessory.imprints[0].level)
        call.Refuse(badRequest);
    if (KindOfStack(deal, call.Number("charmId")) != scroll) call.Refuse(materialLack);
    deal.Use(scroll, 1);
    deal.Pay(OptionPrice(deal, forImprints, kind.grade, accessory.imprintTries));
    accessory.imprintTries++;
    accessory.imprintGrade = DrawImprintGrade(deal);
    for (auto& line : accessory.imprints)
        DrawTypeAndValue(deal, line, AccessoryOption::ImprintsOf(kind, accessory.imprintGrade));
    call.answer["highOption"] = ImprintsToJson(accessory);
    call.answer["highGrade"] = accessory.imprintGrade;
    call.answer["highOption_Count"] = accessory.imprintTries;
    deal.SaveAndAnswer(AccessoryBag | MaterialBag);
    call.answer["gold"] = deal.character.gold;
}

// --- Promotion to the next grade

static const AccessoryKind& NextGradeOf(const AccessoryKind& kind) {
    return *std::ranges::find_if(Catalogue::Accessories(),
                                 [&](auto& next) { return next.type == kind.type && next.grade == kind.grade + 1; });
}
// Returns what the accessory becomes. Neither its strength nor an option gets weaker.
static OwnedAccessory Promoted(Store& store, const OwnedAccessory& accessory, const AccessoryKind& next) {
    OwnedAccessory promoted = Belongings::New<OwnedAccessory>(store, next.id, accessory.place);
    promoted.id = accessory.id;
    promoted.holder = accessory.holder;
    promoted.strength = std::max(promoted.strength, accessory.strength);
    promoted.mainOption = Belongings::MainOption(accessory);
    auto options = AccessoryOption::OptionsOf(next);
    for (std::size_t i = 0; i < std::min(accessory.lines.size(), promoted.lines.size()); i++) {
        const Line& old = accessory.lines[i];
        promoted.lines[i].type = old.type;
        promoted.lines[i].value = std::max(AccessoryOption::ValueWhenNew(options, old.type, int(i) + 1), old.value);
    }
    return promoted;
}

// Counts an accessory that becomes Legendary. Refuses if there were enough of them this month.
static void CountLegendaryPromotion(ScriptCall& call, Deal& deal) {
    constexpr int monthlyLimitReached = -26;
    int& thisMonth = deal.counters[Belongings::LegendaryPromotionsCounterKey()];
    if (thisMonth == Belongings::maxLegendaryPromotionsPerMonth) call.Refuse(monthlyLimitReached);
    thisMonth++;
    deal.own.legendaryPromotionsThisMonth = thisMonth;  // for the bag in the answer
}

// Turns an accessory with all upgrades into one of the next grade, for gold.
SCRIPT("Generate_Items/Blacksmith/MakingAccessories/renew_GetAdvancementAccessory", "AdvancementAccessory") {
    constexpr int prices[] = {1'000'000, 20'000'000, 60'000'000};  // by grade
    Deal deal(call);
    OwnedAccessory& accessory = deal.Accessory("targetid");
    const AccessoryKind& kind = KindOf(accessory);
    if (kind.grade > unique || accessory.upgrade < maxUpgrades[kind.grade]) call.Refuse(badRequest);
    bool becomesLegendary = kind.grade == unique;
    if (becomesLegendary) CountLegendaryPromotion(call, deal);
    deal.Pay(prices[kind.grade]);
    const AccessoryKind& next = NextGradeOf(kind);
    accessory = Promoted(call.store, accessory, next);
    call.answer["ItemName"] = next.name;
    call.answer["ItemID"] = next.id;
    call.answer["Rank"] = next.grade;
    call.answer["Accessory_Type"] = next.type;
    call.answer["Option_Count"] = accessory.tries;
    call.answer["highOption_Count"] = accessory.imprintTries;
    deal.SaveAndAnswer(AccessoryBag | MaterialBag);
}

// --- Making new ones

// `chances` holds the chance of each grade.
static int DrawGrade(Deal& deal, std::span<const double> chances) {
    double left = 1;  // the chance of all grades that are not ruled out yet
    for (int grade = 0; grade < legendary; grade++) {
        double chance = chances[std::size_t(grade)];
        if (chance && deal.Luck(chance / left)) return grade;
        left -= chance;
    }
    return legendary;
}

static const AccessoryKind& DrawKind(Deal& deal, int grade) {
    std::vector<const AccessoryKind*> kinds;
    for (auto& kind : Catalogue::Accessories())
        if (kind.grade == grade) kinds.push_back(&kind);
    return *kinds[std::size_t(deal.Pick(int(kinds.size())))];
}

// Uses up what so many accessories take, and answers with what is left of it.
static void UseMaterials(ScriptCall& call, Deal& deal, const char* recipe, int accessories) {
    static const auto recipes = ReadTopicTables("making");
    auto needs = recipes[recipe];
    for (int i = 0; i < needs.Count(); i++) {
        int material = needs[i]["ID"].AsInt();
        deal.Use(material, needs[i]["Count"].AsInt() * accessories);
        call.answer["Material" + std::to_string(i + 1) + "_Count"] = deal.OwnedCount(material);
    }
}

// Makes accessories from materials. Their grades are drawn.
SCRIPT("Generate_Items/Blacksmith/MakingAccessories/renew_GetMakingAccessories", "MakingAccessory") {
    constexpr int maxAtOnce = 10;
    constexpr struct {
        const char* name;
        int price;               // for each accessory
        double gradeChances[4];  // from the lowest grade on
    } recipes[] = {{"Normal", 9000, {.8, .2}}, {"Rare", 75000, {0, .6, .35, .05}}, {"Unique", 240000, {0, 0, .7, .3}}};
    Deal deal(call);
    int count = call.Number("count"), recipeNumber = call.Number("rank");
    bool isKnownRecipe = recipeNumber >= 0 && recipeNumber < int(std::size(recipes));
    if (!isKnownRecipe || count < 1 || count > maxAtOnce) call.Refuse(badRequest);  // ends the script
    if (deal.Room(AccessoryBag) < count) call.Refuse(bagFull);
    auto& recipe = recipes[recipeNumber];
    deal.Pay(Smith::ReducedPrice(deal, recipe.price * count));
    UseMaterials(call, deal, recipe.name, count);  // also answers with what is left of them
    call.answer["ItemCount"] = count;
    call.answer["ItemName"] = Json::Array();
    call.answer["ItemRank"] = Json::Array();
    for (int i = 0; i < count; i++) {
        const AccessoryKind& kind = DrawKind(deal, DrawGrade(deal, recipe.gradeChances));
        deal.Give(kind.id);
        call.answer["ItemName"].Add(kind.name);
        call.answer["ItemRank"].Add(kind.grade);
    }
    deal.SaveAndAnswer(AccessoryBag | MaterialBag);
}

// --- Inheriting: an accessory without upgrades takes over the upgrades of one that is a grade lower

constexpr int upgradesLostBySuccession = 3;
static void CheckSuccession(ScriptCall& call, const OwnedAccessory& heir, const OwnedAccessory& old) {
    constexpr int otherType = -675, notNew = -676, otherGrade = -677, tooFewUpgrades = -678;
    const AccessoryKind &kind = KindOf(heir), &oldKind = KindOf(old);
    if (heir.upgrade) call.Refuse(notNew);
    if (kind.grade < myth || oldKind.grade != kind.grade - 1) call.Refuse(otherGrade);
    if (kind.type != oldKind.type || kind.IsForCompanions()) call.Refuse(otherType);
    if (old.upgrade <= upgradesLostBySuccession) call.Refuse(tooFewUpgrades);
}

// Uses up an accessory. Another one, of the next grade, inherits most of its upgrades.
SUCCESSION(6) {
    constexpr int diamonds = 500;
    Deal deal(call);
    OwnedAccessory& heir = deal.Accessory("mainId");
    OwnedAccessory& old = deal.UseUp(deal.own.accessories, call.Number("targetId"));
    CheckSuccession(call, heir, old);
    deal.PayDiamonds(diamonds);
    while (heir.upgrade < old.upgrade - upgradesLostBySuccession) AddUpgrade(heir);
    call.answer["level"] = heir.upgrade;
    call.answer["stat"] = heir.strength;
    call.answer["highOption"] = ImprintsToJson(heir);
    call.answer["dia"] = deal.character.gems;
    deal.SaveAndAnswer(AccessoryBag | MaterialBag);
}

// --- Puzzles: players give up accessories for pieces of a puzzle, and all its pieces for a better accessory

struct Puzzle {
    int pieces = 0;
    int takenGrade = -1;                        // the grade of accessories that it takes
    std::vector<const AccessoryKind*> rewards;  // a complete puzzle gives one of them

    explicit Puzzle(ScriptCall& call) : counterStart("puzzle/" + std::to_string(call.Number("puzzleId")) + "/") {
        enum Column { Id, PieceCount, Things };
        static const auto rows = ReadTopicTables("accessories")["puzzleData"];
        for (int i = 1; i < rows.Count(); i++) {  // the first row names the columns
            if (rows[i][Id].AsInt() != call.Number("puzzleId")) continue;
            pieces = rows[i][PieceCount].AsInt();
            ReadThings(rows[i][Things]);
        }
        if (!pieces) call.Refuse(badRequest);
    }
    std::string CounterOfPiece(int number) const { return counterStart + std::to_string(number); }

private:
    void ReadThings(const engine::JSONNode& things) {
        enum ThingColumn { IsReward, Kind, Grade = 3 };
        for (int i = 0; i < things.Count(); i++)
            if (things[i][IsReward].AsInt())
                rewards.push_back(Catalogue::Find(Catalogue::Accessories(), things[i][Kind].AsInt()));
            else
                takenGrade = things[i][Grade].AsInt();
    }
    std::string counterStart;
};

// Takes an accessory or a fragment, and gives a piece of the puzzle that is drawn.
SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/puzzleInsertProcess", "puzzleInsertProcess") {
    constexpr int accessory = 6, fragment = 931, puzzleWithoutFragments = 1;
    Deal deal(call);
    Puzzle puzzle(call);
    int id = call.Number("itemId");
    if (call.Number("inventoryType") == accessory) {
        if (KindOf(deal.UseUp(deal.own.accessories, id)).grade != puzzle.takenGrade) call.Refuse(badRequest);
    } else {
        if (KindOfStack(deal, id) != fragment || call.Number("puzzleId") == puzzleWithoutFragments)
            call.Refuse(badRequest);
        deal.Use(fragment, 1);
    }
    int piece = 1 + deal.Pick(puzzle.pieces);
    int& count = deal.counters[puzzle.CounterOfPiece(piece)];
    count++;
    call.answer["pieceNum"] = piece;
    call.answer["pieceCount"] = count;
    call.answer["popupItemName"] = "";
    deal.SaveAndAnswer(AccessoryBag | MaterialBag);
}

// Takes one of each piece of the puzzle, and returns how many of each are left. Refuses if one is missing.
static Json TakePuzzlePieces(ScriptCall& call, Deal& deal, const Puzzle& puzzle) {
    constexpr int incomplete = -684;
    Json rows = Json::Array();
    for (int number = 1; number <= puzzle.pieces; number++) {
        int& count = deal.counters[puzzle.CounterOfPiece(number)];
        if (!count) call.Refuse(incomplete);
        count--;
        Json row;
        row["pieceNum"] = number;
        row["pieceCount"] = count;
        rows.Add(std::move(row));
    }
    return rows;
}
static const AccessoryKind& DrawReward(Deal& deal, const Puzzle& puzzle) {
    int drawn = deal.Pick(int(puzzle.rewards.size()));
    return *puzzle.rewards[std::size_t(drawn)];
}

// Exchanges a complete puzzle for an accessory.
SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/puzzleMakingItem", "puzzleInsertProcess") {
    Deal deal(call);
    Puzzle puzzle(call);
    Json piecesLeft = TakePuzzlePieces(call, deal, puzzle);
    if (deal.Room(AccessoryBag) < 1) call.Refuse(bagFull);
    const AccessoryKind& reward = DrawReward(deal, puzzle);
    deal.Give(reward.id);
    Json item;
    item["equipmentName"] = reward.name;
    item["starGrade"] = reward.grade;
    call.answer["itemList"].Add(std::move(item));
    Json& state = call.answer["puzzleUserState"];
    state["id"] = call.Number("puzzleId");
    state["pieceList"] = std::move(piecesLeft);
    deal.SaveAndAnswer(AccessoryBag | MaterialBag);
}

}  // namespace sandbox
