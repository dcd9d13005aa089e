// The day's missions: each brings points, and boxes open at so many points.
#pragma once
#include "game/core/Game.h"

struct QuestListContainer {  // a mission
    int index = 0;
    std::string content;
    int score = 0, currCount = 0, maxCount = 0;
    bool isGet = false, isPossibility = false;  // its points have been taken; can be taken now
};
struct QuestReward {  // a box
    int rewardIndex = 0, needScore = 0;
    bool isGet = false;
};
struct QuestGain {  // out of a box
    enum Type { Other = 0, Gold = 1, Diamond = 2, EventCoin = 8, Key = 10, ItemBox = 11 };
    int type = Other;
    std::string name, count;
};

struct Quest {
    static Task GetQuests(std::function<void(int row, const QuestListContainer& mission)> action,
                          std::function<void(int row, const QuestReward& box)> reward,
                          std::function<void(int points, bool allDone)> score);
    static Task UpdateDailyScore(int index, std::function<void()> action);
    static Task ClaimQuest(int QuestID, std::function<void()> action);
    static Task CheckQuestAlarm();
    static inline std::function<void(const List<QuestGain>&)> onObtained;  // shows them
};
