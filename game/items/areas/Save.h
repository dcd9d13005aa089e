// Saves the character's potion slots, the team of companions and their accessories.
#pragma once
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct Save_Instance : ServerRequestArea {
    // Saves the counts of both slots. If a save is under way, it waits for that and then sends the newest counts.
    Task SavePotion();
    TaskOf<Answer> SaveCompanionAccessory(std::string CompanionData);
    TaskOf<Answer> SavingCompanionStatus(std::function<void()> SucessAction, std::string CompanionData, bool isStart);
};
