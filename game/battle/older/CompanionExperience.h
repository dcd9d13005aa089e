// Sends the experience that companions won in a stage to older servers. Newer servers add it when the stage is won.
#pragma once
#include <array>

#include "game/core/Game.h"

struct CompanionExperience {
    std::array<int, 4> totalPetLevelUp{};  // levels won, by place in the team
    std::string CompanionInventoryIDs, CompanionInventoryCurExps, CompanionDataExps;

    Task hasCompanionEquip();     // collects the team's experience, then goes on with the next one
    Task doesCompanionLevelup();  // adds the new stats of those that rose a level, and sends all
    static Task Report(std::string CompanionData);
    Task isCompanionLevelUP();  // a request for each companion that rose a level
    static Task LEVELUP_COMPANION_EQUIPPED(int place, int levels);
    static Task UPDATE_EXP_COMPANION(std::array<bool, 4> isSlotEquip);
};
