// An achievement and its rewards.
#pragma once
#include "game/core/Game.h"

struct AchievementReward {
    enum class RewardType { EMPTY, GOLD, GEM, COMPANION, CONSUMABLES, WEAPON, ARMOR, EXP, MATERIAL, FRAGMENT, STAMINA };

    int achievementID = 0, totolProgressCount = 0;
    RewardType rewardTypeEnum{}, rewardTypeEnum2{}, rewardTypeEnum3{};

    static inline std::function<void(const AchievementReward&)> onRewardClaimed;  // called to show the claimed reward
};
