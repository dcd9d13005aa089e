// The blacksmith: upgrading pieces step by step or, for diamonds, to the highest upgrade at once; adding stars;
// copying. Prices and chances are those that the game shows beforehand.
#include <cmath>

#include "sandbox/flow/Entry.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/smith/Smith.h"

namespace sandbox {

constexpr int badRequest = -10, maxPieceLevel = 70;  // pieces of higher levels are reforged instead

static const PieceKind& KindOf(const OwnedPiece& piece) { return *Catalogue::Find(Catalogue::Pieces(), piece.kind); }
static int TypeOf(const OwnedPiece& piece) { return KindOf(piece).IsWeapon() ? 1 : 2; }
static int BagOf(const OwnedPiece& piece) { return KindOf(piece).IsWeapon() ? WeaponBag : ArmorBag; }
static bool IsFull(const OwnedPiece& piece) { return piece.upgrade >= Belongings::MaxUpgrades(piece); }

// --- Upgrades

static void Upgrade(OwnedPiece& piece) {
    piece.strength *= Belongings::UpgradeMultiplier(piece);
    piece.upgrade++;
}

static std::int64_t UpgradePrice(const Deal& deal, const OwnedPiece& piece) {
    // The guide's lesson costs nothing. Its sword is of level 1.
    if (KindOf(piece).level == 1 && IsPlayingNewcomerGuide(deal.store, deal.character.name)) return 0;
    constexpr float each = 4.729f;  // the whole formula is the game's own, in floats like there
    int level = KindOf(piece).level, next = piece.upgrade + 1;
    int forStep = level < 10 ? level * next * 10 : level * level * next;
    float base = float(level * piece.grade) * each + float(forStep) * each;
    return Smith::ReducedPrice(deal, double(level >= 30 ? base * 2 : base));
}
static double UpgradeChance(const OwnedPiece& piece, const OwnedPiece& material) {
    // by how many stars the material has less; the loss is for each five levels that it has less
    constexpr double chances[] = {1, .5, .25, .15, .1, .05}, losses[] = {.1, .05, .03, .01, .01, .01};
    int starsLess = std::clamp(piece.grade - material.grade, 0, 5);
    int levelSteps = std::clamp((KindOf(piece).level - KindOf(material).level) / 5, 0, 3);
    return chances[starsLess] - losses[starsLess] * levelSteps;
}

static void StrengthToJson(Json& answer, const char* when, const OwnedPiece& piece) {
    std::string key = std::string("disp_") + when;
    if (KindOf(piece).IsWeapon()) {
        answer[key + "_atkmin"].Add(piece.strength);
        answer[key + "_atkmax"].Add(piece.strength * Smith::strongestHit);
        answer[key + "_pvp_atkmin"].Add(piece.strength * Smith::weakestInDuel);
        answer[key + "_pvp_atkmax"].Add(piece.strength * Smith::strongestInDuel);
    } else
        answer[key + "_def"].Add(piece.strength);
}

// Returns the ids of the pieces that are to be used up.
static std::vector<int> RequestedMaterials(ScriptCall& call) {
    std::vector<int> ids;
    for (const char* field : {"mat1", "mat2", "mat3", "mat4", "mat5"})
        if (int id = call.Number(field)) ids.push_back(id);
    return ids;
}
// Call it before the first try: a refusal after that would undo failed tries.
static void RefuseBadMaterials(ScriptCall& call) {
    constexpr int maxMaterialLevel = 74;
    Deal deal(call);
    OwnedPiece& piece = deal.Piece("main");
    for (int id : RequestedMaterials(call)) {
        auto& material = deal.UseUp(deal.own.pieces, id);
        if (TypeOf(material) != TypeOf(piece) || KindOf(material).level > maxMaterialLevel) call.Refuse(badRequest);
    }
}

struct PieceUpgradeAttempt {
    enum State { NoGold, Tried, WasFull };  // as the game knows them
    State state;
    std::int64_t price;
    double chance = 0;
    bool success = false;
};
// Uses up the material for a chance of one more upgrade. If no attempt is possible, the material and the gold stay.
static PieceUpgradeAttempt TryUpgrade(Deal& deal, OwnedPiece& piece, int materialId) {
    std::int64_t price = UpgradePrice(deal, piece);
    if (IsFull(piece)) return {PieceUpgradeAttempt::WasFull, price};
    if (deal.character.gold < price) return {PieceUpgradeAttempt::NoGold, price};
    PieceUpgradeAttempt attempt{PieceUpgradeAttempt::Tried, price};
    const OwnedPiece& material = deal.UseUp(deal.own.pieces, materialId);
    attempt.chance = Smith::RaisedChance(deal, Improving, UpgradeChance(piece, material));
    deal.Pay(price);
    attempt.success = Smith::DrawSuccess(deal, attempt.chance);
    if (attempt.success) Upgrade(piece);
    return attempt;
}
static void AttemptToJson(Json& answer, const PieceUpgradeAttempt& attempt, std::int64_t goldLeft) {
    answer["disp_chance"].Add(attempt.chance);
    answer["disp_price"].Add(attempt.price);
    answer["disp_curGold"].Add(goldLeft);
    answer["disp_isOk"].Add(int(attempt.state));
    answer["SuccOrFail"].Add(attempt.success ? 0 : 1);
}

// Uses up other pieces; each is one attempt to give the main one an upgrade.
static void Strengthen(ScriptCall& call) {
    constexpr int goldLack = -16;
    RefuseBadMaterials(call);
    Deal deal(call);
    OwnedPiece& piece = deal.Piece("main");
    if (KindOf(piece).level > maxPieceLevel || IsFull(piece)) call.Refuse(badRequest);
    int tries = 0;
    for (int material : RequestedMaterials(call)) {
        StrengthToJson(call.answer, "base", piece);
        PieceUpgradeAttempt attempt = TryUpgrade(deal, piece, material);
        if (attempt.state == PieceUpgradeAttempt::Tried) tries++;
        StrengthToJson(call.answer, "up", piece);
        AttemptToJson(call.answer, attempt, deal.character.gold);
    }
    if (!tries) call.Refuse(goldLack);
    deal.SaveAndAnswer(BagOf(piece));
}

// --- Upgrading at once: diamonds bring the highest upgrade, without materials and luck

static int DiamondsForAllUpgrades(const OwnedPiece& piece) {
    constexpr int forEachStarAndUpgrade = 5;
    int missingUpgrades = std::max(0, Belongings::MaxUpgrades(piece) - piece.upgrade);
    return forEachStarAndUpgrade * piece.grade * missingUpgrades;
}
static void ValuesToJson(Json& result, const OwnedPiece& piece) {
    bool isWeapon = KindOf(piece).IsWeapon();
    double attack = isWeapon ? piece.strength : 0;
    double defense = isWeapon ? 0 : piece.strength;
    result["Attack_Min"] = attack;
    result["Attack_Max"] = attack * Smith::strongestHit;
    result["PVP_Attack_Min"] = attack * Smith::weakestInDuel;
    result["PVP_Attack_Max"] = attack * Smith::strongestInDuel;
    result["Defense"] = defense;
    result["Upgrade_Level"] = piece.upgrade;
}

// The missions count tries. This is one that cannot fail.
static void CountForDailyMissions(Deal& deal) { Smith::DrawSuccess(deal, 1); }

// The game calls this twice: first it only asks for the price and the new values, then it buys the upgrades.
static void BuyAllUpgrades(ScriptCall& call) {
    Deal deal(call);
    OwnedPiece& piece = deal.Find(deal.own.pieces, call.Number("inventoryId"));
    int diamonds = DiamondsForAllUpgrades(piece);
    bool hasAllUpgrades = diamonds == 0;
    bool isReforgedInstead = KindOf(piece).level > maxPieceLevel;
    if (hasAllUpgrades || isReforgedInstead) call.Refuse(badRequest);
    bool onlyAsks = call.Number("need") == 1;
    if (!onlyAsks) deal.PayDiamonds(diamonds);
    while (!IsFull(piece)) Upgrade(piece);
    call.answer["needDia"] = diamonds;
    Json& result = call.answer["result"];
    ValuesToJson(result, piece);
    result["playerDia"] = deal.character.gems;
    if (onlyAsks) return;  // without saving the upgrades
    CountForDailyMissions(deal);
    deal.SaveAndAnswer(BagOf(piece));
}

static const bool scriptsRegistered = [] {
    Smith::upgradeScripts[1] = Smith::upgradeScripts[2] = Strengthen;
    Smith::oneTouchUpgradeScripts[1] = Smith::oneTouchUpgradeScripts[2] = BuyAllUpgrades;
    return true;
}();

// --- Adding stars

constexpr double starMultiplier = 1.5;
constexpr int maxStars = 6, minLimitBreakGrade = 3;

static std::int64_t StarPrice(const Deal& deal, const OwnedPiece& piece) {
    constexpr float each = 230.6f;
    constexpr int factors[] = {0, 1, 1, 1, 6, 10};
    int level = KindOf(piece).level, steps = level / 5;
    float base = level < 10 ? float(piece.grade) * each * float(level)
                            : float(piece.grade) * each * 5 * float(steps) * float(steps + 1) * .5f;
    return Smith::ReducedPrice(deal, std::nearbyint(base)) * factors[piece.grade];
}

static bool IsReadyForStar(const OwnedPiece& piece) {
    return IsFull(piece) && KindOf(piece).level <= maxPieceLevel && piece.grade < maxStars;
}
static OwnedPiece& PieceForStar(ScriptCall& call, Deal& deal) {
    OwnedPiece& piece = deal.Piece("main_inventoryID");
    if (!IsReadyForStar(piece)) call.Refuse(badRequest);
    return piece;
}
static const OwnedPiece& FindCopy(ScriptCall& call, Deal& deal, const OwnedPiece& piece) {
    auto copy = std::ranges::find(deal.own.pieces, call.Number("recipe_inventoryID"), &OwnedPiece::id);
    if (copy == deal.own.pieces.end() || copy->id == piece.id || copy->place) call.Refuse(badRequest);
    if (copy->kind != piece.kind || copy->grade != piece.grade || !IsFull(*copy)) call.Refuse(badRequest);
    return *copy;
}
static void AddStar(OwnedPiece& piece) {
    piece.grade++;
    piece.strength *= starMultiplier;
}

SCRIPT("Generate_Items/Blacksmith/StarGradeUpgrading/renew_Advancing_Equipment", "advancingEquipment") {
    Deal deal(call);
    OwnedPiece& piece = PieceForStar(call, deal);
    if (piece.grade >= minLimitBreakGrade) call.Refuse(badRequest);
    deal.Pay(StarPrice(deal, piece));
    deal.UseUp(deal.own.pieces, FindCopy(call, deal, piece).id);
    AddStar(piece);
    call.answer["PlayerGold"] = deal.character.gold;
    deal.SaveAndAnswer(BagOf(piece));
}

// Tries to add a star to a piece with three stars or more, for a copy of it, a stone and gold.
SCRIPT("Generate_Items/Blacksmith/StarGradeUpgrading/renew_LimitBreaking_Equipment", "limitBreakingEquipment") {
    constexpr int failed = -108, ordinaryStone = 0, sureStone = 1, shieldKind = 310;
    constexpr double chances[] = {.6, .45, .3};
    Deal deal(call);
    OwnedPiece& piece = PieceForStar(call, deal);
    if (piece.grade < minLimitBreakGrade) call.Refuse(badRequest);
    int copy = FindCopy(call, deal, piece).id, chosenStone = call.Number("item_position") ? sureStone : ordinaryStone;
    bool hasShield = call.Number("isShield") == 1 && chosenStone == ordinaryStone;  // the other stone needs none
    deal.Pay(StarPrice(deal, piece));
    auto stone = Smith::StoneNeeded(TypeOf(piece), Smith::LimitBreak, piece.grade, chosenStone);
    deal.Use(stone.kind, stone.count);
    if (hasShield) deal.Use(shieldKind, 1);
    bool success = chosenStone == sureStone || deal.Luck(chances[piece.grade - minLimitBreakGrade]);
    if (success || !hasShield) deal.UseUp(deal.own.pieces, copy);  // after a failure, a shield saves the copy
    if (success)
        AddStar(piece);
    else
        call.answer["retCode"] = failed;
    call.answer["PlayerGold"] = deal.character.gold;
    deal.SaveAndAnswer(BagOf(piece) | MaterialBag);
}

SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/renew_Select_Advance_Equipment_Grade", "selectAdvencing") {
    Deal deal(call);
    OwnedPiece next = deal.Find(deal.own.pieces, call.Number("inventoryID"));
    AddStar(next);
    auto text = [](double number) { return std::to_string(std::llrint(number)); };
    if (KindOf(next).IsWeapon())
        call.answer["Equipment_Stat"] = text(next.strength) + "-" + text(next.strength * Smith::strongestHit);
    else
        call.answer["Equipment_Stat"] = next.strength;
    call.answer["Max_Upgrade_Level"] = Belongings::MaxUpgrades(next);
    call.answer["Sell_Price"] = Belongings::SellPrice(next);
}

// --- Copying a piece

static void CopyPiece(ScriptCall& call) {
    constexpr int each = 50;  // diamonds, multiplied by the square of the stars
    Deal deal(call);
    OwnedPiece& piece = deal.Find(deal.own.pieces, call.Number("inventoryId"));
    if (!IsReadyForStar(piece)) call.Refuse(badRequest);
    int price = each * piece.grade * piece.grade;
    call.answer["needDia"] = price;
    bool onlyAsks = call.Number("need") == 1;
    if (onlyAsks) return;
    BagBit bag = BagBit(BagOf(piece));
    if (deal.Room(bag) < 1) call.Refuse(Parcel::BagFullErrorCode(bag));
    deal.PayDiamonds(price);
    OwnedPiece& copy = deal.GivePiece(piece.kind);
    copy.grade = piece.grade;
    copy.upgrade = piece.upgrade;
    copy.strength = piece.strength;
    call.answer["replicationId"] = copy.id;
    call.answer["dia"] = deal.character.gems;
    deal.SaveAndAnswer(bag);
}
SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/EquipmentReplication", "EquipmentReplication") {
    auto ofOtherType = Smith::copies.find(call.Number("inventoryType"));  // companions are copied elsewhere
    if (ofOtherType != Smith::copies.end())
        ofOtherType->second(call);
    else
        CopyPiece(call);
}

}  // namespace sandbox
