// What a stage on the world map gives.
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
