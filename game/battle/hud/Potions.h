// The two potions at hand, for whoever drinks them: 0 for health, 1 for mana.
#pragma once
#include <string>

struct PotionSlotData;

namespace Potions {
PotionSlotData& Held(int kind);
double Gives(int kind, const std::string& name);  // to the character as it is now; 0: it is no such potion
void Refill(int kind, bool any = false);  // the sort that the settings name, else the one that was there, or any
bool IsRefilling(int kind);               // on a slow line for a while
}  // namespace Potions
