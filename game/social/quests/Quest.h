// The day's missions: each brings points, and boxes open at so many points.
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
    static constexpr int maxScore = 100;  // with so many points no mission counts any more
    static inline List<Mission> missions;
    static inline List<Box> boxes;
    static inline int points = 0;

    static TaskOf<Answer> GetQuests();
    static TaskOf<Answer> UpdateDailyScore(int mission);
    static TaskOf<Answer> ClaimQuest(int box);  // shows what the box held
    static Task CheckQuestAlarm();
};
