// Making materials by recipe, and showing what came out.
#pragma once
#include "game/items/Thing.h"
#include "game/net/Ask.h"

struct CraftResult {
    std::string name;
    int count = 1;
    bool success = true;
};
std::string NameWithCount(std::string_view name, int count);     // "Iron Ore x3", in the player's language
Thing MaterialForDisplay(std::string_view name, int count = 1);  // a record that lies in no bag, only to be shown
Task ShowCraftResults(List<CraftResult> materials, std::string_view sound = {});  // shows one after another

// Carries out a recipe `exchangeCount` times; each try has its own chance. `exchangeFailedCode`: all tries failed, but
// the materials are used up.
constexpr int exchangeFailedCode = -161;
TaskOf<Answer> MakeByRecipe(int exchangePairId, int exchangeCount, int otherBags = 0);
