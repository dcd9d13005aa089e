// Gifts for purchases with money, for spent diamonds and for new levels: steps of `rewardData`, each claimed once.
#pragma once
#include "game/items/rewards/Reward.h"
#include "game/net/Ask.h"

struct Benefits {
    enum RewardType { FIRST, CHARGE, CONSUME, LEVEL };  // as the server numbers them
    struct Step {
        int place = 0, need = 0;
        bool isReached = false, isClaimed = false;
        List<Reward> rewards;
        List<std::string> words;  // a description of each reward
    };
    static List<Step> Of(RewardType type);
    static int CurrentProgress(RewardType type);  // points for purchases with money, spent diamonds, or the level
    static bool CanClaimFirstChargeReward();

    // Asks how far the player has come. The gifts themselves came with the character.
    static TaskOf<bool> ReloadProgress();
    static TaskOf<Answer> Claim(RewardType type, int stepNumber);  // also shows the gift
};
