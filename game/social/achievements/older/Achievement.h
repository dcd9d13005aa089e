// Requests about achievements to older servers.
#pragma once
#include "game/net/ServerFunction.h"

struct AchievementReward;

struct Achievement_Instance : ServerRequestArea {
    virtual Task GetAchievements(bool isUnachievedTab) = 0;
    virtual Task UpdateAchievementState(AchievementReward reward) = 0;
    virtual Task ClaimAchievement(int achievementID, int totalProgress, AchievementReward reward) = 0;
};
