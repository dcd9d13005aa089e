// The two potions at hand, for whoever drinks them: 0 for health, 1 for mana.
#pragma once
#include <string>

struct PotionSlotData;

namespace Potions {
PotionSlotData& EquippedSlot(int potionKind);
double Gives(int potionKind, const std::string& name);  // to the character as it is now; 0: it is no such potion
// The sort that the settings name, else the one that was there, else the least that gives `enough` (0: no other).
void RefillSlot(int potionKind, double enough = 0);
bool IsRefilling(int potionKind);  // on a slow line for a while
}  // namespace Potions
