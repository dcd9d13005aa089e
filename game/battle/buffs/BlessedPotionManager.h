// Uses potions and the like that strengthen the character for a while.
#pragma once
#include "game/core/Game.h"

struct BlessedPotionManager {
    // Uses the potion. Returns false if the server refused; then the potion is still in the bag.
    static TaskOf<bool> UsePotion(int itemID, std::string inputItemName);
};
