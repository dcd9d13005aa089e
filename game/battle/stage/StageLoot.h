// The rewards of a stage, as the world map shows them.
#pragma once
#include "game/battle/stage/StageCalls.h"

struct StageLoot {
    static inline List<std::string> itemLootName, starValue, itemRewardCount, itemReqLevel;

    static void ResetLoot() {
        for (auto* list : {&itemLootName, &starValue, &itemRewardCount, &itemReqLevel}) list->clear();
    }
    static Task InitializeWorldMapLootData(int stage) {
        ResetLoot();
        return renewForest::DropPreview(stage);
    }
};
