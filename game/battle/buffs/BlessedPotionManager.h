// What is used up and strengthens for a while, such as blessed potions.
#pragma once
#include "game/core/Game.h"

struct BlessedPotionManager {
    static TaskOf<bool> UsePotion(int itemID, std::string inputItemName);  // false: it is still there
};
