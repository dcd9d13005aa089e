// Sends the experience that companions won in a stage to older servers. Newer servers add it when the stage is won.
#pragma once
#include <array>

#include "game/core/Game.h"

struct CompanionExperience {
    std::array<int, 4> totalPetLevelUp{};  // levels that each companion of the team has gained
    std::string CompanionInventoryIDs, CompanionInventoryCurExps, CompanionDataExps;

    Task hasCompanionEquip();     // collects the team's experience, then calls doesCompanionLevelup
    Task doesCompanionLevelup();  // adds the stats of companions that gained a level, then sends all
    static Task Report(std::string CompanionData);
    Task isCompanionLevelUP();  // sends a request for each companion that gained a level
    static Task LEVELUP_COMPANION_EQUIPPED(int place, int levels);
    static Task UPDATE_EXP_COMPANION(std::array<bool, 4> isSlotEquip);
};
