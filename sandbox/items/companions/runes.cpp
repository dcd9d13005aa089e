// The runes of companions with five stars or more: three boards of nine places each, for attack, defence and health.
#include "sandbox/items/companions/Runes.h"

#include <array>

#include "sandbox/economy/Benefits.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

constexpr int badRequest = -10, materialLack = -400, notBetterRune = -402, highestGradeReached = -403,
              differentGrades = -405;
constexpr int groups = 3, places = 9, grades = 6, firstRune = 747, minStars = 5, initialOpenPlaces = 4;
constexpr int prices[] = {100, 200, 300, 500, 800};
constexpr std::array lineGains{3, 6, 10, 15, 21, 28, 36, 45};
constexpr const char* names[groups] = {"Attack", "Defense", "HP"};

constexpr int locked = -1, empty = 0;  // a place without a rune

static int GroupOf(int rune) { return (rune - firstRune) / grades; }
static int GradeOf(int rune) { return (rune - firstRune) % grades + 1; }
static bool IsRune(int kind) { return kind >= firstRune && kind < firstRune + groups * grades; }

// On a new board four places are open: three corners and the middle.
static void CreateRuneBoards(OwnedCompanion& companion) {
    if (companion.runes.size() == groups * places) return;
    companion.runes.assign(groups * places, locked);
    for (int group = 0; group < groups; group++)
        for (int place : {0, 2, 4, 8}) companion.runes[std::size_t(group * places + place)] = empty;
}

static int& RuneAt(OwnedCompanion& companion, int group, int place) {
    return companion.runes.at(std::size_t(group * places + place));
}

static Json RuneBoardToJson(OwnedCompanion& companion, int group) {
    Json board = Json::Array();
    for (int place = 0; place < places; place++) {
        int rune = RuneAt(companion, group, place);
        auto* kind = rune > 0 ? Catalogue::Find(Catalogue::Materials(), rune) : nullptr;
        Json row;
        row["runeEquipment_Id"] = rune;
        row["runeName"] = kind ? kind->name : "";
        row["grade"] = kind ? GradeOf(rune) : 0;
        row["optionDesc"] = kind ? kind->description : "";
        board.Add(std::move(row));
    }
    return board;
}

Json RuneGainsToJson(const OwnedCompanion& companion) {
    constexpr int gains[] = {0, 2, 4, 7, 11, 16, 22};
    constexpr int lines[][3] = {{0, 3, 6}, {1, 4, 7}, {2, 5, 8}, {0, 1, 2}, {3, 4, 5}, {6, 7, 8}, {0, 4, 8}, {2, 4, 6}};
    constexpr const char* keys[groups] = {"ATK", "DEF", "HP"};
    OwnedCompanion withBoards = companion;
    CreateRuneBoards(withBoards);
    Json row;
    row["CompanionID"] = withBoards.id;
    for (int group = 0; group < groups; group++) {
        auto hasRune = [&](int place) { return RuneAt(withBoards, group, place) > 0; };
        int sum = 0;
        for (int place = 0; place < places; place++)
            if (hasRune(place)) sum += gains[GradeOf(RuneAt(withBoards, group, place))];
        auto fullLines = std::ranges::count_if(lines, [&](auto& line) { return std::ranges::all_of(line, hasRune); });
        row[keys[group]] = sum;
        row[std::string(keys[group]) + "LineValue"] = fullLines ? lineGains[std::size_t(fullLines - 1)] : 0;
    }
    return row;
}

bool HasFreeRunePlace(const OwnedCompanion& companion) {
    OwnedCompanion withBoards = companion;
    CreateRuneBoards(withBoards);
    auto* kind = Catalogue::Find(Catalogue::Companions(), withBoards.kind);
    return kind && kind->grade >= minStars && std::ranges::count(withBoards.runes, empty);
}

static OwnedCompanion& RequestedBearer(ScriptCall& call, Deal& deal) {
    OwnedCompanion& companion = deal.Companion("inventory_Companion_Id");
    if (Catalogue::Find(Catalogue::Companions(), companion.kind)->grade < minStars) call.Refuse(badRequest);
    CreateRuneBoards(companion);
    return companion;
}

SCRIPT("Rune/Companion_GetRuneInfo", "runeInfo") {
    Deal deal(call);
    for (int price : prices) call.answer["runeUnlockDia"].Add(price);
    for (const char* group : {"Line_Attack_Info", "Line_Defense_Info", "Line_Hp_Info"})
        for (int gain : lineGains) call.answer[group].Add(gain);
    Json list = Json::Array();
    for (auto& companion : deal.own.companions) {
        if (Catalogue::Find(Catalogue::Companions(), companion.kind)->grade < minStars) continue;
        CreateRuneBoards(companion);
        Json row;
        row["inventory_Companion_ItemID"] = companion.id;
        for (int group = 0; group < groups; group++)
            row[std::string("Rune_") + names[group]] = RuneBoardToJson(companion, group);
        list.Add(std::move(row));
    }
    call.answer["list"] = std::move(list);
}

// Opens a place for a rune, for diamonds.
SCRIPT("Rune/Companion_RuneUnlockSlot", "unlockSlot") {
    Deal deal(call);
    OwnedCompanion& companion = RequestedBearer(call, deal);
    int group = call.Number("runeGroup") - 1, place = call.Number("slot") - 1;
    if (group < 0 || group >= groups || place < 0 || place >= places) call.Refuse(badRequest);
    if (RuneAt(companion, group, place) != locked) call.Refuse(badRequest);
    int openPlaces = 0;
    for (int i = 0; i < places; i++)
        if (RuneAt(companion, group, i) != locked) openPlaces++;
    deal.PayDiamonds(prices[openPlaces - initialOpenPlaces]);
    RuneAt(companion, group, place) = empty;
    deal.SaveAndAnswer();
    call.answer["dia"] = deal.character.gems;
    call.answer["list"]["inventory_Companion_ItemID"] = companion.id;
}

static const Owned& Rune(ScriptCall& call, Deal& deal, const char* field) {
    for (auto& stack : deal.own.materials)
        if (stack.id == call.Number(field) && IsRune(stack.kind)) return stack;
    call.Refuse(materialLack);
}

enum InsertOutcome { Failed, Placed, Reinforced };  // as the game knows them

// Puts a rune into a place. The rune that was there goes back to the bag, but an equal one can become one of the next
// grade.
static InsertOutcome Insert(Deal& deal, int& placed, int rune) {
    if (placed == rune) {
        if (!deal.Luck(.6)) return Failed;
        placed++;
        return Reinforced;
    }
    if (placed) deal.Give(placed);
    placed = rune;
    return Placed;
}

SCRIPT("Rune/Companion_InsertRune", "insertRune") {
    Deal deal(call);
    OwnedCompanion& companion = RequestedBearer(call, deal);
    int rune = Rune(call, deal, "inventory_Material_Id").kind, place = call.Number("slot") - 1;
    if (place < 0 || place >= places || RuneAt(companion, GroupOf(rune), place) == locked) call.Refuse(badRequest);
    int& placed = RuneAt(companion, GroupOf(rune), place);
    if (placed && GradeOf(placed) == grades) call.Refuse(highestGradeReached);
    if (placed > rune) call.Refuse(notBetterRune);  // the better a rune, the higher its number
    deal.Use(rune, 1);
    call.answer["successOrFail"] = int(Insert(deal, placed, rune));
    call.answer["list"]["inventory_Companion_ItemID"] = companion.id;
    call.answer["list"]["runeInfo"] = RuneBoardToJson(companion, GroupOf(rune));
    call.answer["companionRuneApplycationStat"].Add(RuneGainsToJson(companion));
    deal.SaveAndAnswer(MaterialBag);
}

SCRIPT("Rune/Companion_UpgradeRuneInventory", "upgradeRune") {
    Deal deal(call);
    int kept = Rune(call, deal, "inventory_Material_Id_1").kind,
        used = Rune(call, deal, "inventory_Material_Id_2").kind;
    if (kept != used) call.Refuse(differentGrades);
    if (GradeOf(kept) == grades) call.Refuse(highestGradeReached);
    if (deal.OwnedCount(kept) < 2) call.Refuse(materialLack);
    bool succeeds = deal.Luck(.6);
    deal.Use(kept, succeeds ? 2 : 1);
    if (succeeds) deal.Give(kept + 1);
    call.answer["successOrFail"] = succeeds ? 1 : 0;
    deal.SaveAndAnswer(MaterialBag);
}

}  // namespace sandbox
