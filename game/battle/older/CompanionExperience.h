// Tells older servers how far companions have come in a stage. Newer ones count it with the clear.
#pragma once
#include <array>

#include "game/core/Game.h"

struct CompanionExperience {
    std::array<int, 4> totalPetLevelUp{};  // levels won, by place in the team
    std::string CompanionInventoryIDs, CompanionInventoryCurExps, CompanionDataExps;

    Task hasCompanionEquip();     // who is in the team, and how far
    Task doesCompanionLevelup();  // and what those can do now who have won a level
    static Task Report(std::string CompanionData);
    Task isCompanionLevelUP();  // one by one
    static Task LEVELUP_COMPANION_EQUIPPED(int place, int levels);
    static Task UPDATE_EXP_COMPANION(std::array<bool, 4> isSlotEquip);
};
