// What the guide's first stage leaves: a sword, gloves, a shirt.
#pragma once
#include "game/core/Game.h"

struct TutorialData {
    static constexpr int count = 3, InventoryType[] = {1, 2, 2}, StarGrade[] = {1, 1, 1}, requiredLevle[] = {1, 1, 1};
    static constexpr const char *MaelitemName[] = {"Iron Sword", "Novice Gauntlet", "Novice Shirt"},
                                *FemaelitemName[] = {"Iron Sword", "Rookie Gauntlet", "Rookie Shirt"};
    static inline std::string UpdateTutorialData;  // "kind,id,grade,count+", for the server once the guide is done
};
