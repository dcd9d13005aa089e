// Materials that have been made: how they are asked for by recipe, and how they are shown.
#pragma once
#include "game/items/Thing.h"
#include "game/net/Ask.h"

struct CraftResult {
    std::string name;
    int count = 1;
    bool success = true;
};
std::string NameWithCount(std::string_view name, int count);                      // as it is read
Thing MaterialForDisplay(std::string_view name, int count = 1);                   // to be looked at only
Task ShowCraftResults(List<CraftResult> materials, std::string_view sound = {});  // one after another

// A recipe carried out so many times; each try has its chance. `exchangeFailed`: none succeeded, but they cost.
constexpr int exchangeFailedCode = -161;
TaskOf<Answer> MakeByRecipe(int exchangePairId, int exchangeCount, int otherBags = 0);
