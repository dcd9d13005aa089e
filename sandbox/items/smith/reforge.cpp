// More of the smith's work on weapons and armour: turning a piece into that of the next set (fusion), reforging, adding
// stars, making raid pieces, and inheriting upgrades.
#include <cmath>

#include "sandbox/core/Tables.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/LevelCurve.h"
#include "sandbox/items/smith/Smith.h"
#include "sandbox/items/smith/Succession.h"

namespace sandbox {

constexpr int badRequest = -10, goldLack = -16, materialLack = -22, firstAscensionLevel = 70, minTierItemLevel = 75,
              maxStars = 7, fullReforgeExperience = 700;
constexpr int anyPiece = 0;  // these works take the same stones for weapons and armour
// The game reads an armour's strength under different keys in these answers.
constexpr const char *reforgedDefenseKey = "Defence", *transcendedDefenseKey = "Defense";

static const PieceKind& KindOf(const OwnedPiece& piece) { return *Catalogue::Find(Catalogue::Pieces(), piece.kind); }
static int Tier(const PieceKind& kind) { return (kind.level - 70) / 5; }

static void StrengthToJson(Json& answer, const OwnedPiece& piece, const char* defenseKey) {
    if (KindOf(piece).IsWeapon()) {
        answer["Attack_Min"] = piece.strength;
        answer["Attack_Max"] = piece.strength * Smith::strongestHit;
        answer["PVP_Attack_Min"] = piece.strength * Smith::weakestInDuel;
        answer["PVP_Attack_Max"] = piece.strength * Smith::strongestInDuel;
    } else
        answer[defenseKey] = piece.strength;
}

// --- Fusion, from level 70 on called ascension: a piece becomes that of the next set, and keeps its id

static const PieceKind* PieceOfNextSet(const PieceKind& kind) {  // null if there is none
    if (kind.raid) return nullptr;
    const PieceKind* next = nullptr;
    for (auto& other : Catalogue::Pieces()) {
        bool canFollow = other.place == kind.place && !other.raid && other.canBeFound && other.level > kind.level;
        if (canFollow && (!next || other.level < next->level)) next = &other;
    }
    return next;
}

static OwnedPiece FusedPiece(const OwnedPiece& piece) {
    const PieceKind &kind = KindOf(piece), &next = *PieceOfNextSet(kind);
    constexpr int lostUpgrades = 2;
    constexpr double minGain = 1.1;
    bool ascends = kind.level >= firstAscensionLevel;
    OwnedPiece fused = piece;
    fused.kind = next.id;
    fused.upgrade = 0;
    fused.experience = 0;
    fused.strength = next.strength;
    if (next.level >= minTierItemLevel) fused.grade = maxStars;
    int upgrades = ascends ? 0 : piece.upgrade - lostUpgrades;
    for (; fused.upgrade < upgrades; fused.upgrade++) fused.strength *= Belongings::UpgradeMultiplier(fused);
    fused.strength = std::max(fused.strength, minGain * piece.strength);
    return fused;
}

static bool CanFuse(const OwnedPiece& piece) {
    const PieceKind& kind = KindOf(piece);
    if (!PieceOfNextSet(kind)) return false;
    if (kind.level < firstAscensionLevel) return true;
    constexpr int minStars = 6;
    if (piece.upgrade < Belongings::MaxUpgrades(piece) || piece.grade < minStars) return false;
    bool needsExperience = kind.IsWeapon() && kind.level > firstAscensionLevel;
    return !needsExperience || piece.experience >= fullReforgeExperience;
}

// Shows what a fusion would make of the piece.
SCRIPT("Generate_Items/Blacksmith/StarGradeUpgrading/Fusion/renew_Stat_Preivew", "stat_preview") {
    Deal deal(call);
    OwnedPiece& piece = deal.Piece("invenID");
    if (!CanFuse(piece)) call.Refuse(badRequest);
    OwnedPiece fused = FusedPiece(piece);
    const PieceKind& kind = KindOf(fused);
    bool isWeapon = kind.IsWeapon();
    call.answer["ID"] = kind.id;
    call.answer["ReqLevel"] = kind.level;
    call.answer["Star"] = fused.grade;
    call.answer["Upgrade"] = fused.upgrade;
    call.answer["Equipment"] = kind.name;
    call.answer["Stat1"] = fused.strength;
    call.answer["Stat2"] = isWeapon ? fused.strength * Smith::strongestHit : 0;
    call.answer["PVP_Stat1"] = fused.strength * Smith::weakestInDuel;
    call.answer["PVP_Stat2"] = isWeapon ? fused.strength * Smith::strongestInDuel : 0;
}

static double FusionPrice(const OwnedPiece& piece) {  // by the game's own formula
    constexpr double factors[] = {4.66, 5.59, 6.71, 8.05, 9.66, 11.59, 13.91, 16.69, 20.03, 24.04};
    const PieceKind& kind = KindOf(piece);
    double level = kind.level, growth = (1 + .2 * level) * level * .2;
    if (kind.level >= firstAscensionLevel) return .5 * factors[Tier(kind)] * piece.grade * 300 * 5 * growth;
    constexpr int lastLevelWithoutGrowth = 8;
    double goldForStars = piece.grade * 20 * 1.053;
    return kind.level <= lastLevelWithoutGrowth ? level * goldForStars : .5 * goldForStars * 5 * growth;
}

constexpr int firstFusionStone = 682, lastFusionStone = 686;  // the later ones are better
struct FusionRequest {
    int pieceId, fusionStone;  // fusionStone: its kind
    bool hasShield;            // a shield saves the fusion stone if the fusion fails
};
static FusionRequest ReadFusion(ScriptCall& call, const Deal& deal) {
    auto numbers = deal.Numbers("inventoryIDs");
    if (numbers.size() != 3) call.Refuse(badRequest);
    FusionRequest request{.pieceId = numbers[0], .fusionStone = numbers[1], .hasShield = numbers[2] != 0};
    if (request.fusionStone < firstFusionStone || request.fusionStone > lastFusionStone) call.Refuse(badRequest);
    return request;
}
// Returns the stones that a fusion of this piece takes besides the fusion stone. Refuses if the player has too few.
static std::vector<Smith::Stone> OtherStonesForFusion(ScriptCall& call, const Deal& deal, const OwnedPiece& piece) {
    constexpr int positions = 4;
    std::vector<Smith::Stone> otherStones;
    for (int position = 1; position <= positions; position++) {
        Smith::Stone stone = Smith::StoneNeeded(anyPiece, Smith::Fusion, KindOf(piece).level, position);
        if (!stone.count || deal.OwnedCount(stone.kind) < stone.count) call.Refuse(materialLack);
        otherStones.push_back(stone);
    }
    return otherStones;
}
static double FusionChance(const Deal& deal, int fusionStone) {
    constexpr double chanceEach = .1;
    return Smith::RaisedChance(deal, Fusing, chanceEach * (fusionStone - firstFusionStone + 1));
}

// Tries to turn a piece into that of the next set. A failure costs only the fusion stone or the shield.
SCRIPT("Generate_Items/Blacksmith/StarGradeUpgrading/Fusion/renew_Fuse_Equipment", "fuseEquipment") {
    constexpr int shield = 310, fusionFailed = 0;
    Deal deal(call);
    FusionRequest request = ReadFusion(call, deal);
    OwnedPiece& piece = deal.Find(deal.own.pieces, request.pieceId);
    if (!CanFuse(piece)) call.Refuse(badRequest);  // ends the script
    const std::int64_t price = Smith::ReducedPrice(deal, std::nearbyint(FusionPrice(piece)));
    if (deal.character.gold < price) call.Refuse(goldLack);
    std::vector<Smith::Stone> otherStones = OtherStonesForFusion(call, deal, piece);
    int lostByFailure = request.hasShield ? shield : request.fusionStone;  // the shield saves that stone
    if (!deal.OwnedCount(request.fusionStone) || !deal.OwnedCount(lostByFailure)) call.Refuse(materialLack);
    if (deal.Luck(FusionChance(deal, request.fusionStone))) {  // a better fusion stone succeeds more often
        deal.Pay(price);
        for (auto& stone : otherStones) deal.Use(stone.kind, stone.count);
        deal.Use(request.fusionStone, 1);
        piece = FusedPiece(piece);
    } else {
        deal.Use(lostByFailure, 1);
        call.answer["retCode"] = fusionFailed;
    }
    deal.SaveAndAnswer(PieceBags | MaterialBag);
    call.answer["PlayerGold"] = deal.character.gold;
}

// --- Reforging: stones from the daily dungeon give a piece experience, which makes it stronger

// Returns the factor by which the piece's experience raises its strength.
static double ReforgeFactor(const OwnedPiece& piece) {
    constexpr int strongerFromLevel = 105;
    double gainWhenFull = KindOf(piece).level < strongerFromLevel ? .0273 : .1123;
    return 1 + gainWhenFull * std::min(1., double(piece.experience) / fullReforgeExperience);
}

static OwnedPiece& RequestedReforgeablePiece(ScriptCall& call, Deal& deal) {
    OwnedPiece& piece = deal.Piece("main_inventoryID");
    if (KindOf(piece).level < minTierItemLevel || KindOf(piece).raid) call.Refuse(badRequest);
    return piece;
}

SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/Upgrade_Equipment_V2/new_Process_7Star_UpgradingEquipment_Preview",
       "star7upgradEquipmentPreview") {
    Deal deal(call);
    OwnedPiece plain = RequestedReforgeablePiece(call, deal);
    plain.strength /= ReforgeFactor(plain);
    StrengthToJson(call.answer, plain, reforgedDefenseKey);
}

struct ReforgeStone {
    int kind;
    double experience;  // that one of them gives
};
// Returns the stone with this number, from 0 on. One of them gives more to pieces that are worn in this place.
static ReforgeStone FindReforgeStone(int number, int place) {
    enum Column { BestStone = 1, BestFactor };
    static const auto places = ReadTopicTables("smith")["Equipment_Reforge_Info"];  // the first row names the columns
    Smith::Stone stone = Smith::StoneNeeded(anyPiece, Smith::Reforge, 0, number);
    int ordinaryExperience = stone.count;  // this is what the table of stones has there for reforging
    bool isBest = places[place][BestStone].AsInt() == number + 1;
    float factor = isBest ? places[place][BestFactor].AsFloat() : 1;
    return {.kind = stone.kind, .experience = std::floor(float(ordinaryExperience) * factor)};
}
// Uses up the stones that the player gives, and returns the experience that they bring.
static double UseReforgeStones(ScriptCall& call, Deal& deal, const PieceKind& piece) {
    constexpr int kindsOfStones = 5, maxAtOnce = 99999;
    auto numbers = deal.Numbers("matUpgradeInfo");  // kinds and counts in turn
    if (numbers.size() % 2) call.Refuse(badRequest);
    double experience = 0;
    for (int number = 0; number < kindsOfStones; number++) {
        ReforgeStone stone = FindReforgeStone(number, piece.place);
        for (std::size_t i = 0; i < numbers.size(); i += 2) {
            int kind = numbers[i], count = numbers[i + 1];
            if (kind != stone.kind) continue;
            if (count > maxAtOnce) call.Refuse(badRequest);
            deal.Use(kind, count);
            experience += stone.experience * count;
        }
    }
    return experience;
}
static void AddReforgeExperience(OwnedPiece& piece, int experience) {
    piece.strength /= ReforgeFactor(piece);
    piece.experience += experience;
    piece.strength *= ReforgeFactor(piece);
}

// Uses up stones, which give the piece experience.
SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/Upgrade_Equipment_V2/new_Process_7Star_UpgradingEquipment",
       "star7upgradEquipment") {
    constexpr double goldByTier[] = {0, 47.48, 80.72, 137.22, 233.27, 396.56, 674.15, 1146.06, 1948.3, 3312.11};
    Deal deal(call);
    OwnedPiece& piece = RequestedReforgeablePiece(call, deal);
    int missingExperience = fullReforgeExperience - piece.experience;
    if (missingExperience <= 0) call.Refuse(badRequest);
    double givenExperience = UseReforgeStones(call, deal, KindOf(piece));
    int added = std::min(missingExperience, int(givenExperience));
    if (!added) call.Refuse(badRequest);
    deal.Pay(std::int64_t(std::nearbyint(goldByTier[Tier(KindOf(piece))] * added)));  // gold for each point
    AddReforgeExperience(piece, added);
    deal.SaveAndAnswer(PieceBags | MaterialBag);
    call.answer["PlayerGold"] = deal.character.gold;
    call.answer["Current_Exp"] = piece.experience;
    StrengthToJson(call.answer, piece, reforgedDefenseKey);
}

// --- Transcendence: a reforged piece gains a star, and its options grow

static void UnlockNextOption(Deal& deal, OwnedPiece& piece) {
    for (int number = 1; number <= Smith::maxOptions; number++)
        if (std::none_of(piece.lines.begin(), piece.lines.end(), [&](auto& line) { return line.number == number; }))
            return Smith::UnlockOption(deal, piece, number);
}

static void AddTranscendenceStar(Deal& deal, OwnedPiece& piece) {
    constexpr int freeOptions = 2;  // the first ones, which the third and the sixth star unlock
    piece.strength *= Belongings::UpgradeMultiplier(piece);
    piece.upgrade++;
    piece.experience = 0;
    if (piece.upgrade != 3 && piece.upgrade != 6) return;
    auto isFree = [](auto& line) { return line.number <= freeOptions; };
    bool hasLockedOne = std::ranges::count_if(piece.lines, isFree) < freeOptions;
    if (hasLockedOne) return UnlockNextOption(deal, piece);
    for (auto& line : piece.lines) Smith::LevelUpOption(line);
}

// Shows what the next star would make of the piece's options.
SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/renew_Select_Advance_Equipment_UpgradeLevel",
       "selectUpgradeAdvencing") {
    Deal deal(call);
    OwnedPiece& piece = RequestedReforgeablePiece(call, deal);
    call.answer["Option"] = Json::Array();
    std::size_t options = piece.lines.size();  // one that is unlocked by the star is not shown before
    AddTranscendenceStar(deal, piece);         // only shown, as nothing is saved
    for (std::size_t i = 0; i < options; i++) {
        const Line& line = piece.lines[i];
        Json row;
        row["Option_Type"] = line.type;
        row["Option_Next_Level"] = line.level;
        row["Option_Next_Amount"] = line.value;
        call.answer["Option"].Add(std::move(row));
    }
}

static std::int64_t TranscendencePrice(const Deal& deal, const OwnedPiece& piece) {
    constexpr double goldByTier[] = {0,        25686.92, 46236.46, 83225.62, 149806.12,
                                     762580.4, 1906451,  4766128,  11915319, 29788298};
    const PieceKind& kind = KindOf(piece);
    int nextStar = piece.upgrade + 1;
    return Smith::ReducedPrice(deal, std::nearbyint((kind.level + nextStar) * goldByTier[Tier(kind)]));
}
// Returns which stones, and how many of them, the next star takes. Refuses if the player has too few.
static Smith::Stone StonesForNextStar(ScriptCall& call, Deal& deal, const OwnedPiece& piece, int chosenStone) {
    constexpr int stoneLack = -165;
    int step = 10 * Tier(KindOf(piece)) + piece.upgrade;  // as the table of stones counts them
    Smith::Stone stones = Smith::StoneNeeded(anyPiece, Smith::Transcendence, step, chosenStone);
    if (!stones.count || deal.OwnedCount(stones.kind) < stones.count) call.Refuse(stoneLack);
    return stones;
}

// Tries to add a star to a piece that is fully reforged. A failure costs as much as a success.
SCRIPT("Generate_Items/Blacksmith/StarGradeUpgrading/renew_GradeAdvancing_Equipment", "gradeAdvancingEquipment") {
    enum ChosenStone { Breakthrough, Sage };
    constexpr int attemptFailed = -195;
    Deal deal(call);
    OwnedPiece& piece = RequestedReforgeablePiece(call, deal);
    int chosenStone = call.Number("item_position");
    bool isKnownStone = chosenStone == Breakthrough || chosenStone == Sage;
    bool isFullyReforged = piece.experience >= fullReforgeExperience;
    bool hasAllStars = piece.upgrade >= maxStars;
    if (!isKnownStone || !isFullyReforged || hasAllStars) call.Refuse(badRequest);  // ends the script
    Smith::Stone stones = StonesForNextStar(call, deal, piece, chosenStone);
    deal.Pay(TranscendencePrice(deal, piece));
    deal.Use(stones.kind, stones.count);
    double chance = chosenStone == Sage ? .7 : .4;
    if (Smith::DrawSuccess(deal, chance))
        AddTranscendenceStar(deal, piece);
    else
        call.answer["retCode"] = attemptFailed;
    deal.SaveAndAnswer(PieceBags | MaterialBag);
    call.answer["PlayerGold"] = deal.character.gold;
    call.answer["Upgrade_Level"] = piece.upgrade;
    call.answer["Required_Exp"] = fullReforgeExperience;
    StrengthToJson(call.answer, piece, transcendedDefenseKey);
}

// --- Raid pieces: made of ordinary pieces and materials that raid bosses leave, and upgraded with such materials

struct RaidUpgrade {
    double chance = 0;
    std::vector<Smith::Stone> needs;
};
static bool IsInList(const engine::JSONNode& numbers, int wanted) {
    for (int i = 0; i < numbers.Count(); i++)
        if (numbers[i].AsInt() == wanted) return true;
    return false;
}
static RaidUpgrade FindRaidUpgrade(int kind, int upgrade) {
    enum Column { Upgrade, Chance, NeededThings = 4 };
    enum ThingColumn { Kind, Count = 2 };
    static const auto lists = ReadTopicTables("recipes")["equipmentUpgradeList"];
    for (int i = 0; i < lists.Count(); i++) {
        if (!IsInList(lists[i]["equipmentList"], kind)) continue;
        auto rows = lists[i]["upgradeList"];
        for (int k = 1; k < rows.Count(); k++) {  // the first row names the columns
            if (rows[k][Upgrade].AsInt() != upgrade) continue;
            RaidUpgrade row{.chance = rows[k][Chance].AsDouble()};
            auto needs = rows[k][NeededThings];
            for (int n = 0; n < needs.Count(); n++)
                row.needs.push_back({.kind = needs[n][Kind].AsInt(), .count = needs[n][Count].AsInt()});
            return row;
        }
    }
    return {};
}

constexpr int gold = 309, pieceIsWorn = -194, tooFew = -160, wrongMaterial = -158;

static void TakeNeeded(ScriptCall& call, Deal& deal, const Smith::Stone& need) {
    if (need.kind == gold) return deal.Pay(need.count);
    if (deal.OwnedCount(need.kind) < need.count) call.Refuse(tooFew);
    deal.Use(need.kind, need.count);
}

enum ExchangeColumn { PairId, ChancePercent, Parts = 3 };
static engine::JSONNode RequestedExchange(ScriptCall& call) {
    static const auto pairs = ReadTopicTables("recipes")["RaidEquipmentExchangeList"];
    for (int i = 1; i < pairs.Count(); i++)
        if (pairs[i][PairId].AsInt() == call.Number("exchangePairId")) return pairs[i];
    call.Refuse(badRequest);
}

struct RaidExchange {                 // a row of the table
    int piece = 0, result = 0;        // the kind of piece that it takes, and the kind that this becomes
    std::vector<Smith::Stone> needs;  // the materials that it takes, too
    double chance = 0;
};
static RaidExchange ReadExchange(const engine::JSONNode& row) {
    constexpr int isResult = 1, isMaterial = 5;
    enum PartColumn { Role, Kind, Count = 3, Bag };
    RaidExchange exchange{.needs = {}, .chance = row[ChancePercent].AsDouble() / 100};
    engine::JSONNode parts = row[Parts];
    for (int i = 0; i < parts.Count(); i++) {
        int kind = parts[i][Kind].AsInt();
        if (parts[i][Role].AsInt() == isResult)
            exchange.result = kind;
        else if (parts[i][Bag].AsInt() == isMaterial)
            exchange.needs.push_back({.kind = kind, .count = parts[i][Count].AsInt()});
        else
            exchange.piece = kind;
    }
    return exchange;
}

// Tries to turn an ordinary piece into a raid piece, for materials.
SCRIPT("Generate_Items/Exchange/bossRaidItemExchange", "bossRaidItemExchange") {
    constexpr int attemptFailed = -161;
    Deal deal(call);
    OwnedPiece& piece = deal.Piece("mainItemId");
    if (piece.place) call.Refuse(pieceIsWorn);
    RaidExchange exchange = ReadExchange(RequestedExchange(call));
    for (auto& need : exchange.needs) TakeNeeded(call, deal, need);
    if (piece.kind != exchange.piece) call.Refuse(wrongMaterial);
    if (deal.Luck(exchange.chance)) {
        piece.kind = exchange.result;
        piece.upgrade = piece.experience = 0;
        piece.strength = KindOf(piece).strength;
    } else
        call.answer["retCode"] = attemptFailed;
    deal.SaveAndAnswer(PieceBags | MaterialBag);
    bool isSword = KindOf(piece).IsWeapon();
    call.answer["list"]["stat1"] = piece.strength;
    call.answer["list"]["stat2"] = isSword ? piece.strength * Smith::strongestHit : 0;
}

SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/equipmentUpgradeWithMaterial", "equipmentUpgradeWithMaterial") {
    Deal deal(call);
    OwnedPiece& piece = deal.Piece("itemId");
    const PieceKind& kind = KindOf(piece);
    RaidUpgrade row = FindRaidUpgrade(piece.kind, piece.upgrade + 1);
    if (!kind.raid || row.needs.empty()) call.Refuse(badRequest);
    for (auto& need : row.needs) TakeNeeded(call, deal, need);
    bool success = Smith::DrawSuccess(deal, row.chance);
    if (success) {
        piece.strength *= Belongings::UpgradeMultiplier(piece);
        piece.upgrade++;
    }
    deal.SaveAndAnswer(PieceBags | MaterialBag);
    call.answer["sof"] = success ? 1 : 0;
    call.answer["gold"] = deal.character.gold;
    call.answer["stat1"] = piece.strength;
    call.answer["stat2"] = kind.IsWeapon() ? piece.strength * Smith::strongestHit : 0;
}

// --- Succession: the upgrades of a raid piece move to one that is five levels higher

static void InheritUpgrades(ScriptCall& call) {
    constexpr int diamonds = 1500, levelsAbove = 5;  // the game's panel shows these numbers, too
    Deal deal(call);
    OwnedPiece& main = deal.Piece("mainId");
    OwnedPiece& material = deal.UseUp("targetId");
    const PieceKind &kind = KindOf(main), &old = KindOf(material);
    bool areRaidPieces = kind.raid && old.raid;
    bool canFollow = kind.place == old.place && kind.level == old.level + levelsAbove;
    if (!areRaidPieces || !canFollow || material.upgrade <= main.upgrade) call.Refuse(wrongMaterial);
    deal.PayDiamonds(diamonds);
    for (; main.upgrade < material.upgrade; main.upgrade++) main.strength *= Belongings::UpgradeMultiplier(main);
    deal.SaveAndAnswer(PieceBags);
    call.answer["dia"] = deal.character.gems;
}
SUCCESSION(1) { InheritUpgrades(call); }  // weapons
SUCCESSION(2) { InheritUpgrades(call); }  // armour
SCRIPT("Generate_Items/Blacksmith/MakingAccessories/SuccessionProcess", "SuccessionProcess") {
    auto kind = SuccessionScripts::All().find(call.Number("inventoryType"));
    if (kind == SuccessionScripts::All().end()) call.Refuse(badRequest);
    kind->second(call);
}

}  // namespace sandbox
