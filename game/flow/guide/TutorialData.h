// What the guide gives: the first stage leaves a sword, gloves and a shirt, the first evolution one of the companions.
#pragma once
#include "game/core/Game.h"

struct TutorialData {
    static constexpr int count = 3, InventoryType[] = {1, 2, 2}, StarGrade[] = {1, 1, 1}, requiredLevle[] = {1, 1, 1};
    static constexpr const char *MaelitemName[] = {"Iron Sword", "Novice Gauntlet", "Novice Shirt"},
                                *FemaelitemName[] = {"Iron Sword", "Rookie Gauntlet", "Rookie Shirt"};
    struct Companion {
        const char* name;
        double hp, attackMin, attackMax, defense;
        float criticalRate;
        int id;
    };
    static constexpr Companion companions[] = {{"Slugoom", 1100, 360, 468, 2, 5.1f, 218},
                                               {"Arachmite", 900, 300, 390, 8, 5.1f, 215},
                                               {"Woodokz", 1280, 320, 416, 6, 5.1f, 237},
                                               {"Beaked Spearman", 2800, 210, 273, 3, 5.1f, 227},
                                               {"Vicious Herb", 2880, 250, 325, 15, 5.1f, 217},
                                               {"Hilera", 880, 320, 416, 2, 5, 330},
                                               {"Malus", 800, 250, 325, 3, 5, 331}};
    static inline std::string UpdateTutorialData;  // "kind,id,grade,count+", for the server once the guide is done
};
