// The daily dungeon that is open and the one the player has chosen. Days and grades count from 1, difficulties from 0.
#pragma once
#include <array>

struct DailyDungeonData {
    int day = 0;  // today's; 0: any can be chosen
    int selectDay = 0, grade = 1, difficulty = 0;
    std::array<int, 3> requiredKeyNum{}, monsterLevelByDifficulty{};  // by difficulty

    static DailyDungeonData& Instance() {
        static DailyDungeonData instance;
        return instance;
    }
};
