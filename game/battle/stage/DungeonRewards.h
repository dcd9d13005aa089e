// What a cleared dungeon gives. The dungeons' own screens and requests fill these in.
#pragma once
#include "game/core/Game.h"

struct DungeonReward {
    int equipmentId = 0;
    std::string equipmentName;
    int count = 0;
};

struct DungeonRewards {
    // Reports the clear of the chosen day; calls back for each reward.
    static inline std::function<Task(std::function<void(DungeonReward)> reward)> ofDay;
    static inline std::function<void(float clearTime, const List<DungeonReward>& rewards)> show;  // on the open panel
};
