// What the character takes along: potions, companions and what those wear. Each save waits for one under way.
#pragma once
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct Save_Instance : ServerArea {
    Task SavePotion();  // what is left in the two potion slots, as it is when its turn comes
    TaskOf<Answer> SaveCompanionAccessory(std::string CompanionData);
    TaskOf<Answer> SavingCompanionStatus(std::function<void()> SucessAction, std::string CompanionData, bool isStart);
};
