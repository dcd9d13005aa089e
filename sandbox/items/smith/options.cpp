// The options of weapons and armour from level 75 on: unlocking them, changing their type or their value, and raising
// their level.
#include "sandbox/core/Tables.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/smith/Smith.h"

namespace sandbox {

constexpr int badRequest = -10, levelTooLow = -166, alreadyUnlocked = -176, optionNotUnlocked = -180,
              alreadyAtMaxLevel = -411, maxOptionLevel = 10;
enum Work { Change, Unlock, Reroll, LevelUp };

enum OptionKindFor { ForWeapons = 1, ForArmor, ForBoth };  // see `OptionKind::kind`
static int OptionKindOf(const OwnedPiece& piece) {
    return Catalogue::Find(Catalogue::Pieces(), piece.kind)->IsWeapon() ? ForWeapons : ForArmor;
}

static void UseStone(ScriptCall& call, Deal& deal, Work work, int level) {
    constexpr int codesOfMissingStone[] = {-175, -177, -177, -179};  // by `Work`; the game then offers the stone
    enum Column { OfWork, OfLevel, Stone, Count = 4 };
    static const auto rows = ReadTopicTables("smith")["Option_Material"];  // the first row names the columns
    for (int i = 1; i < rows.Count(); i++) {
        if (rows[i][OfWork].AsInt() != work || rows[i][OfLevel].AsInt() != std::min(level, maxOptionLevel)) continue;
        int stone = rows[i][Stone].AsInt(), count = rows[i][Count].AsInt();
        if (deal.OwnedCount(stone) < count) call.Refuse(codesOfMissingStone[work]);
        return deal.Use(stone, count);
    }
}

static void RollOptionValue(Deal& deal, Line& line) {
    for (auto& option : Catalogue::Options())
        if (option.kind == line.kind && option.type == line.type)
            line.value = option.each * line.level * (.8 + .1 * deal.Pick(5));  // 80 to 120 % of the usual
}
static void DrawNewType(Deal& deal, const OwnedPiece& piece,
                        Line& line) {  // draws an option that the piece does not have yet
    std::vector<Line> choice;
    for (auto& option : Catalogue::Options()) {
        bool fits = option.kind == ForBoth || option.kind == OptionKindOf(piece);
        bool isThere = std::ranges::count(piece.lines, option.type, &Line::type);
        if (fits && !isThere)
            choice.push_back(
                {.number = line.number, .kind = option.kind, .type = option.type, .level = std::max(line.level, 1)});
    }
    if (!choice.empty()) line = choice[std::size_t(deal.Pick(int(choice.size())))];
    RollOptionValue(deal, line);
}

void Smith::UnlockOption(Deal& deal, OwnedPiece& piece, int number) {
    Line opened{.number = number};
    DrawNewType(deal, piece, opened);
    piece.lines.push_back(opened);
}

void Smith::LevelUpOption(Line& line) {
    if (line.level < maxOptionLevel) {
        line.level++;
        line.value += Catalogue::OptionGainPerLevel(line.kind, line.type);
    }
}

// Refuses work that this option does not allow. `option`: null if the piece does not have it yet.
static void CheckWork(ScriptCall& call, Work work, const Line* option) {
    if (work == Unlock && option) call.Refuse(alreadyUnlocked);
    if (work != Unlock && !option) call.Refuse(optionNotUnlocked);
    if (work == LevelUp && option->level >= maxOptionLevel) call.Refuse(alreadyAtMaxLevel);
}

// Works on the requested option of a piece, for stones.
static void WorkOnOption(ScriptCall& call, Work work) {
    constexpr int minTierLevel = 75;
    Deal deal(call);
    OwnedPiece& piece = deal.Piece("main_inventoryID");
    int number = call.Number("optionslot");
    if (Catalogue::Find(Catalogue::Pieces(), piece.kind)->level < minTierLevel) call.Refuse(levelTooLow);
    if (number < 1 || number > Smith::maxOptions) call.Refuse(badRequest);
    auto found = std::ranges::find(piece.lines, number, &Line::number);
    Line* option = found == piece.lines.end() ? nullptr : &*found;
    CheckWork(call, work, option);
    UseStone(call, deal, work, option ? option->level : 1);
    if (work == Unlock) Smith::UnlockOption(deal, piece, number);
    if (work == Change) DrawNewType(deal, piece, *option);
    if (work == LevelUp) Smith::LevelUpOption(*option);
    if (work == Reroll) RollOptionValue(deal, *option);
    deal.SaveAndAnswer(MaterialBag | (OptionKindOf(piece) == ForWeapons ? WeaponBag : ArmorBag));
}

SCRIPT("Generate_Items/Blacksmith/StarGradeUpgrading/renew_AddOptionEquipment", "addOptionEquipment") {
    WorkOnOption(call, Unlock);
}
SCRIPT("Generate_Items/Blacksmith/StarGradeUpgrading/renew_GetGivingOptionsEquipment", "getGivingOptionsEquipment") {
    WorkOnOption(call, Change);
}
SCRIPT("Generate_Items/Blacksmith/StarGradeUpgrading/renew_GetChangeOptionsValueEquipment",
       "getChangeOptionsValueEquipment") {
    WorkOnOption(call, Reroll);
}
SCRIPT("Generate_Items/Blacksmith/StarGradeUpgrading/renew_GetLevelupOptionsEquipment", "getLevelUpOptionsEquipment") {
    WorkOnOption(call, LevelUp);
}

}  // namespace sandbox
