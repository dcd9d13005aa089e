// Uses potions and the like that strengthen the character for a while.
#pragma once
#include "game/core/Game.h"

struct BlessedPotionManager {
    // false: the server refused, and the potion is still in the bag
    static TaskOf<bool> UsePotion(int itemID, std::string inputItemName);
};
