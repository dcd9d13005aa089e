// Potions told to the server one by one, as older ways to fight do; the ordinary fight saves both slots at once.
#pragma once
#include <functional>

#include "game/core/Game.h"

namespace PotionReports {
void UpdatePotionEquippedCount();  // as many as the bag holds, free to drink
inline std::function<void()> GetUpdatePotionEquippedCount() { return UpdatePotionEquippedCount; }
Task Use_Player_Potions(int inventSlot, int potcount, int potionID);
}  // namespace PotionReports
