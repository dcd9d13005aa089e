#include "sandbox/battle/stage/Loot.h"

#include "sandbox/core/Tables.h"
#include "sandbox/events/Running.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/LevelCurve.h"

namespace sandbox {

constexpr int stagesPerMap = Progress::stagesPerMap;
constexpr int places = 5;  // where pieces are worn: 1 the weapon, 2 to 5 armour
// maxPieceLevel: stages drop no better pieces, because only the smith makes those. companionChance: the chance that a
// companion joins the player after a stage.
constexpr double maxPieceLevel = 74.9, companionChance = .1;

static double PieceLevel(int stage) { return std::min(Progress::MonsterLevel(stage) + 1, maxPieceLevel); }
// The places take turns, so that players find pieces for all of them.
static int PieceDroppedIn(int stage) { return stage % places + 1; }
static bool IsLastOfMap(int stage) { return stage % stagesPerMap == stagesPerMap - 1; }

// Returns the companions that can join the player in this stage. If the table names none for it, those of the last
// earlier stage in the table count.
static std::vector<int> CompanionsIn(int stage) {
    enum Column { Kind, Stage };
    static const auto rows = ReadTopicTables("companions")["Stage_Drop"];  // the first row names the columns
    int tableStage = 0;                                                    // counted from 1
    for (int i = 1; i < rows.Count(); i++)
        if (int listed = rows[i][Stage].AsInt(); listed <= stage + 1) tableStage = std::max(tableStage, listed);
    std::vector<int> all;
    for (int i = 1; i < rows.Count(); i++)
        if (rows[i][Stage].AsInt() == tableStage) all.push_back(rows[i][Kind].AsInt());
    return all;
}

// Materials that can be found. Of fragments, sands and runes there are several kinds; these are the first ones.
enum FoundMaterial {
    oak = 621,
    leather = 624,
    feather = 626,
    herb = 631,
    leaf = 632,
    stardust = 610,
    moonStone = 601,
    snack = 641,
    ironOre = 357,
    mithril = 358,
    borage = 361,
    thyme = 362,
    silver = 623,
    orihalcon = 359,
    flamePiece = 661,
    meteorite = 360,
    lifeFragment = 720,
    fragments = 272,
    sands = 603,
    runes = 747
};
// by the stage's position on its map
constexpr FoundMaterial commonFinds[stagesPerMap] = {oak,       herb,      stardust, leather, ironOre,
                                                     snack,     fragments, borage,   leaf,    mithril,
                                                     moonStone, sands,     thyme,    runes,   feather};
constexpr FoundMaterial rarerFinds[stagesPerMap] = {silver,    herb,      stardust, orihalcon,  ironOre,
                                                    snack,     fragments, borage,   flamePiece, mithril,
                                                    moonStone, sands,     thyme,    runes,      meteorite};

// Returns the material that can be found in this stage. Every second map has some rarer materials, and the kind of
// fragments, sands and runes depends on the map.
static int MaterialFoundIn(int stage) {
    constexpr int kindsOfGems = 17, gradesOfSand = 3, kindsOfRunes = 3, gradesOfRunes = 6;
    constexpr int mapsPerGrade = 40, lifeFragmentsFromMap = 5;
    int map = stage / stagesPerMap, grade = map / mapsPerGrade;
    bool isRarerMap = map % 2;
    FoundMaterial found = (isRarerMap ? rarerFinds : commonFinds)[stage % stagesPerMap];
    if (found == snack && isRarerMap && map >= lifeFragmentsFromMap) return lifeFragment;
    if (found == fragments) return fragments + map % kindsOfGems;
    if (found == sands) return sands + std::min(grade, gradesOfSand - 1);
    if (found == runes) return runes + map % kindsOfRunes * gradesOfRunes + grade;
    return found;
}

std::vector<Prize> Loot::Of(int stage) {
    constexpr int smallPotion = 253;
    constexpr int mediumPotion = 254;
    constexpr int breakthroughStone = 798;
    constexpr int fusionStone = 684;
    constexpr double mediumFrom = 20, stonesFrom = 70;
    double level = Progress::MonsterLevel(stage);
    auto& piece = Catalogue::BestPieceFor(PieceDroppedIn(stage), PieceLevel(stage));
    std::vector<Prize> all = {{Prize::Gold, 0, 1, int(std::min(2e9, LevelCurve::Gold(level)))},
                              {piece.IsWeapon() ? Prize::Weapon : Prize::Armor, piece.id, 1 / 3.},
                              {Prize::Potion, level < mediumFrom ? smallPotion : mediumPotion, .12},
                              {Prize::Material, MaterialFoundIn(stage), .3}};
    auto companions = CompanionsIn(stage);
    for (int kind : companions) all.push_back({Prize::Companion, kind, companionChance / double(companions.size())});
    if (level > stonesFrom) {
        all.push_back({Prize::Material, breakthroughStone, .25});
        all.push_back({Prize::Material, fusionStone, .07});
    }
    return all;
}

// Returns the equipment slot, 1 to 5, whose piece is weakest compared with the best one for this level.
static int WeakestPlace(const Belongings& own, double level) {
    double lowestShare = 1e300, worth[places + 1] = {};
    int weakest = 1;
    for (auto& piece : own.pieces)
        if (piece.place)
            if (auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind)) worth[kind->place] = piece.strength;
    for (int place = 1; place <= places; place++) {
        double share = worth[place] / Catalogue::StrengthAt(Catalogue::BestPieceFor(place, level), level);
        if (share < lowestShare) {
            lowestShare = share;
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

// Returns whether the player has room for the prize. If not, notes in the drops which bag is full.
static bool CheckRoom(const Deal& deal, const Prize& prize, Loot::Drops& drops) {
    constexpr BagBit bags[] = {{}, WeaponBag, ArmorBag, CompanionBag, PotionBag, MaterialBag};  // by `Prize::Type`
    BagBit bag = bags[prize.type];
    bool joinsStack = deal.OwnedCount(prize.kind);
    if (joinsStack || deal.Room(bag) > 0) return true;
    drops.fullBagCode = Parcel::BagFullErrorCode(bag);
    return false;
}

// Returns whether the first clear of this stage always gives a piece. The last stage of each map does, and on the first
// maps every third one. There, the 11th stage gives a weapon, too: without it, the map's boss would take nearly twice
// as long.
static bool HasSurePiece(int stage) {
    constexpr int firstMapsEnd = 30, sureEach = 3, weaponBeforeBoss = 10;
    if (IsLastOfMap(stage)) return true;
    return stage < firstMapsEnd && (stage % sureEach == 0 || stage % stagesPerMap == weaponBeforeBoss);
}

static void RollPiece(Deal& deal, double chance, int stage, bool isFirstClear, Loot::Drops& drops) {
    constexpr int upgradedFromMap = 4;
    bool isSure = isFirstClear && HasSurePiece(stage);
    if (!isSure && !deal.Luck(chance)) return;
    double level = PieceLevel(stage);
    bool isFromBoss = isFirstClear && IsLastOfMap(stage);  // a boss leaves what the player needs most
    int place = isFromBoss ? WeakestPlace(deal.own, level) : PieceDroppedIn(stage);
    auto& kind = Catalogue::BestPieceFor(place, level);
    Prize prize{kind.IsWeapon() ? Prize::Weapon : Prize::Armor, kind.id, chance};
    if (!CheckRoom(deal, prize, drops)) return;
    int upgrades = 0;
    if (isFromBoss && stage / stagesPerMap >= upgradedFromMap) upgrades = int(LevelCurve::Upgrades(level));
    drops.finds.push_back({.prize = prize, .upgrade = GivePiece(deal, place, level, upgrades)});
}

static void RollStack(Deal& deal, const Prize& prize, Loot::Drops& drops) {
    if (!deal.Luck(prize.chance) || !CheckRoom(deal, prize, drops)) return;
    deal.Give(prize.kind, prize.count);
    drops.finds.push_back({prize});
}

static void RollCompanion(Deal& deal, int stage, bool isFirstClear, Loot::Drops& drops) {
    constexpr int sureStages[] = {2, 5, 9};
    auto companions = CompanionsIn(stage);
    bool isSure = isFirstClear && std::ranges::find(sureStages, stage) != std::end(sureStages);
    if (companions.empty() || (!isSure && !deal.Luck(companionChance))) return;
    Prize prize{Prize::Companion, companions[std::size_t(deal.Pick(int(companions.size())))], 1};
    if (!CheckRoom(deal, prize, drops)) return;
    int level = deal.GiveCompanion(prize.kind, int(Progress::MonsterLevel(stage)));
    drops.finds.push_back({.prize = prize, .level = level});
}

static void RollEventDrops(Deal& deal, Loot::Drops& drops) {
    deal.character.eventItems += RunningEvent::eventItemsPerStageClear;
    for (auto& event : RunningEvent::For(deal.character))
        for (auto [kind, chance] : event.stageDrops) RollStack(deal, {Prize::Material, kind, chance}, drops);
}

Loot::Drops Loot::RollDrops(Deal& deal, int stage, bool isFirstClear) {
    Drops drops;
    for (const Prize& prize : Of(stage)) {
        bool isPiece = prize.type == Prize::Weapon || prize.type == Prize::Armor;
        if (prize.type == Prize::Companion) continue;  // at most one of them joins, see below
        if (prize.type == Prize::Gold)
            drops.finds.push_back({prize});
        else if (isPiece)
            RollPiece(deal, prize.chance, stage, isFirstClear, drops);
        else
            RollStack(deal, prize, drops);
    }
    RollCompanion(deal, stage, isFirstClear, drops);
    RollEventDrops(deal, drops);
    return drops;
}

}  // namespace sandbox
