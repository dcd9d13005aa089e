// The day's missions. Each brings points, and a reward box can be opened once the player has the points that it needs.
#pragma once
#include "game/net/Ask.h"

struct Quest {
    struct Mission {
        int index = 0;  // the mission's number, which decides where its "Go" button leads
        std::string content;
        int score = 0, currCount = 0, maxCount = 0;
        bool isGet = false, isPossibility = false;  // its points have been taken; its points can be taken now
    };
    struct Box {
        int rewardIndex = 0, needScore = 0;
        bool isGet = false;
    };
    static constexpr int maxScore = 100;  // once the player has so many points, the day's missions are over
    static inline List<Mission> missions;
    static inline List<Box> boxes;
    static inline int points = 0;

    static TaskOf<Answer> GetQuests();
    static TaskOf<Answer> UpdateDailyScore(int mission);
    static TaskOf<Answer> ClaimQuest(int box);  // shows what the box held
    static Task CheckQuestAlarm();
};
