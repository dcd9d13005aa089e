// Saves the character's potion slots, the team of companions and their accessories.
#pragma once
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct Save_Instance : ServerRequestArea {
    Task SavePotion();  // the counts of both slots; waits for a save under way, and then sends the newest ones
    TaskOf<Answer> SaveCompanionAccessory(std::string CompanionData);
    TaskOf<Answer> SavingCompanionStatus(std::function<void()> SucessAction, std::string CompanionData, bool isStart);
};
