// Materials that have been made: how they are asked for by recipe, and how they are shown.
#pragma once
#include "game/items/Thing.h"
#include "game/net/Ask.h"

struct Made {
    std::string name;
    int count = 1;
    bool success = true;
};
std::string Counted(std::string_view name, int count);       // as it is read
Thing MaterialNamed(std::string_view name, int count = 1);   // to be looked at only
Task ShowMade(List<Made> materials, std::string_view sound = {});  // one after another

// A recipe carried out so many times; each try has its chance. `exchangeFailed`: none succeeded, but they cost.
constexpr int exchangeFailed = -161;
TaskOf<Answer> MakeByRecipe(int exchangePairId, int exchangeCount, int otherBags = 0);
