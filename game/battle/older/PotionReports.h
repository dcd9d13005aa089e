// Tells the server of each single potion that is drunk, for older modes; the ordinary fight saves both slots at once.
#pragma once
#include <functional>

#include "game/core/Game.h"

namespace PotionReports {
void UpdatePotionEquippedCount();  // takes the potions' counts from the bag, and ends their cooldowns
inline std::function<void()> GetUpdatePotionEquippedCount() { return UpdatePotionEquippedCount; }
Task Use_Player_Potions(int inventSlot, int potcount, int potionID);
}  // namespace PotionReports
