#include "sandbox/battle/stage/Loot.h"

#include "sandbox/core/Tables.h"
#include "sandbox/events/Running.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/LevelCurve.h"

namespace sandbox {

constexpr int stagesPerMap = Progress::stagesPerMap, places = 5;
// maxPieceLevel: stages drop no better pieces, because only the smith makes those. companionChance: the chance that a
// companion joins the player after a stage.
constexpr double maxPieceLevel = 74.9, companionChance = .1;

static double PieceLevel(int stage) { return std::min(Progress::MonsterLevel(stage) + 1, maxPieceLevel); }

// Returns the companions that can join the player in this stage. If the table names none for it, those of the last
// earlier stage in the table count.
static std::vector<int> Companions(int stage) {
    static const auto rows = ReadTopicTables("companions")["Stage_Drop"];
    std::vector<int> all;
    int since = 0;
    for (int i = 1; i < rows.Count(); i++) {  // the first row names the columns
        int from = rows[i][1].AsInt();
        if (from > stage + 1 || from < since) continue;
        if (from > since) all.clear();
        since = from;
        all.push_back(rows[i][0].AsInt());
    }
    return all;
}

// Returns the material that can be found in this stage. It depends on the stage's position on its map. Every second map
// has some rarer materials, and the kind of fragments, sands and runes depends on the map.
static int Found(int stage) {
    constexpr int oak = 621;
    constexpr int leather = 624;
    constexpr int feather = 626;
    constexpr int herb = 631;
    constexpr int leaf = 632;
    constexpr int stardust = 610;
    constexpr int moonStone = 601;
    constexpr int snack = 641;
    constexpr int ironOre = 357;
    constexpr int mithril = 358;
    constexpr int borage = 361;
    constexpr int thyme = 362;
    constexpr int silver = 623;
    constexpr int orihalcon = 359;
    constexpr int flamePiece = 661;
    constexpr int meteorite = 360;
    constexpr int lifeFragment = 720;
    constexpr int fragments = 272, sands = 603, runes = 747;  // the first kind of each
    constexpr int finds[2][stagesPerMap] = {{oak, herb, stardust, leather, ironOre, snack, fragments, borage, leaf,
                                             mithril, moonStone, sands, thyme, runes, feather},
                                            {silver, herb, stardust, orihalcon, ironOre, snack, fragments, borage,
                                             flamePiece, mithril, moonStone, sands, thyme, runes, meteorite}};
    constexpr int kindsOfGems = 17;
    constexpr int kindsOfRunes = 3;
    constexpr int gradesOfRunes = 6;
    constexpr int gradesOfSand = 3;
    constexpr int mapsPerGrade = 40;
    constexpr int livelyMaps = 5;
    int map = stage / stagesPerMap, found = finds[map % 2][stage % stagesPerMap], grade = map / mapsPerGrade;
    if (found == snack && map % 2 && map >= livelyMaps) return lifeFragment;
    if (found == fragments) return found + map % kindsOfGems;
    if (found == sands) return found + std::min(grade, gradesOfSand - 1);
    if (found == runes) return found + map % kindsOfRunes * gradesOfRunes + grade;
    return found;
}

std::vector<Prize> Loot::Of(int stage) {
    constexpr int smallPotion = 253;
    constexpr int mediumPotion = 254;
    constexpr int breakthroughStone = 798;
    constexpr int fusionStone = 684;
    constexpr double mediumFrom = 20, stonesFrom = 70;
    double level = Progress::MonsterLevel(stage);
    int place = stage % places + 1;
    std::vector<Prize> all = {
        {Prize::Gold, 0, 1, int(std::min(2e9, LevelCurve::Gold(level)))},
        {place == 1 ? Prize::Weapon : Prize::Armor, Catalogue::BestPieceFor(place, PieceLevel(stage)).id, 1 / 3.},
        {Prize::Potion, level < mediumFrom ? smallPotion : mediumPotion, .12},
        {Prize::Material, Found(stage), .3}};
    auto companions = Companions(stage);
    for (int kind : companions) all.push_back({Prize::Companion, kind, companionChance / double(companions.size())});
    if (level > stonesFrom) {
        all.push_back({Prize::Material, breakthroughStone, .25});
        all.push_back({Prize::Material, fusionStone, .07});
    }
    return all;
}

// Returns the equipment slot, 1 to 5, whose piece is weakest compared with the best one for this level.
static int WeakestPlace(const Belongings& own, double level) {
    double least = 1e300, worth[places + 1] = {};
    int weakest = 1;
    for (auto& piece : own.pieces)
        if (piece.place)
            if (auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind)) worth[kind->place] = piece.strength;
    for (int place = 1; place <= places; place++) {
        double share = worth[place] / Catalogue::StrengthAt(Catalogue::BestPieceFor(place, level), level);
        if (share < least) {
            least = share;
            weakest = place;
        }
    }
    return weakest;
}

static int GivePiece(Deal& deal, int place, double level, int upgrades) {
    auto& kind = Catalogue::BestPieceFor(place, level);
    OwnedPiece& piece = deal.GivePiece(kind.id, Catalogue::StrengthAt(kind, level));
    while (piece.upgrade < std::min(upgrades, Belongings::MaxUpgrades(piece))) {
        piece.strength *= Belongings::UpgradeMultiplier(piece);
        piece.upgrade++;
    }
    return piece.upgrade;
}

// Returns whether the player can take the prize. If not, sets `fullBagCode` to the error code of the full bag.
static bool Fits(const Deal& deal, const Prize& prize, int& fullBagCode) {
    constexpr struct {
        BagBit bag;
        int code;
    } bags[] = {{}, {WeaponBag, -38}, {ArmorBag, -39}, {CompanionBag, -40}, {PotionBag, -41}, {MaterialBag, -42}};
    auto [bag, code] = bags[prize.type];
    if (deal.Room(bag) > 0 || deal.OwnedCount(prize.kind)) return true;
    fullBagCode = code;
    return false;
}

static std::optional<Loot::Find> RollPiece(Deal& deal, Prize prize, int stage, bool first, int& fullBagCode) {
    constexpr int surePiecesUntil = 30;
    constexpr int sureEach = 3;
    constexpr int weaponBeforeBoss = 10;
    constexpr int upgradedFromMap = 4;
    double level = PieceLevel(stage);
    int map = stage / stagesPerMap, ofMap = stage % stagesPerMap;
    bool boss = first && ofMap == stagesPerMap - 1, early = first && stage < surePiecesUntil;
    // On the first maps, the first clear of the 11th stage always gives a weapon: without it, the map's boss would take
    // nearly twice as long.
    bool sure = boss || (early && (stage % sureEach == 0 || ofMap == weaponBeforeBoss));
    if (!sure && !deal.Luck(prize.chance)) return {};
    int place = boss ? WeakestPlace(deal.own, level) : stage % places + 1;
    prize.type = place == 1 ? Prize::Weapon : Prize::Armor;
    prize.kind = Catalogue::BestPieceFor(place, level).id;
    if (!Fits(deal, prize, fullBagCode)) return {};
    int upgrades = boss && map >= upgradedFromMap ? int(LevelCurve::Upgrades(level)) : 0;
    return Loot::Find{prize, GivePiece(deal, place, level, upgrades)};
}

static std::optional<Loot::Find> RollStack(Deal& deal, const Prize& prize, int& fullBagCode) {
    if (!deal.Luck(prize.chance) || !Fits(deal, prize, fullBagCode)) return {};
    deal.Give(prize.kind, prize.count);
    return Loot::Find{prize};
}

static std::optional<Loot::Find> RollCompanion(Deal& deal, int stage, bool first, int& fullBagCode) {
    constexpr int sureStages[] = {2, 5, 9};
    auto companions = Companions(stage);
    bool sure = first && std::ranges::find(sureStages, stage) != std::end(sureStages);
    if (companions.empty() || (!sure && !deal.Luck(companionChance))) return {};
    Prize prize{Prize::Companion, companions[std::size_t(deal.Pick(int(companions.size())))], 1};
    if (!Fits(deal, prize, fullBagCode)) return {};
    return Loot::Find{.prize = prize, .level = deal.GiveCompanion(prize.kind, int(Progress::MonsterLevel(stage)))};
}

std::vector<Loot::Find> Loot::RollDrops(Deal& deal, int stage, bool first, int& fullBagCode) {
    std::vector<Find> finds;
    auto add = [&](std::optional<Find> find) {
        if (find) finds.push_back(*find);
    };
    for (const Prize& prize : Of(stage)) {
        switch (prize.type) {
            case Prize::Gold:
                add(Find{prize});
                break;
            case Prize::Weapon:
            case Prize::Armor:
                add(RollPiece(deal, prize, stage, first, fullBagCode));
                break;
            case Prize::Companion:  // at most one of them joins, see below
                break;
            default:
                add(RollStack(deal, prize, fullBagCode));
        }
    }
    add(RollCompanion(deal, stage, first, fullBagCode));
    deal.character.eventItems += RunningEvent::eventItemsPerStageClear;
    for (auto& event : RunningEvent::For(deal.character))
        for (auto [kind, chance] : event.stageDrops) add(RollStack(deal, {Prize::Material, kind, chance}, fullBagCode));
    return finds;
}

}  // namespace sandbox
