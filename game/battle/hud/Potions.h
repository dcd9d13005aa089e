// The two potion slots of a fight. `potionKind`: `Health` or `Mana`.
#pragma once
#include <string>

struct PotionSlotData;

namespace Potions {
enum Kind { Health, Mana };
PotionSlotData& EquippedSlot(int potionKind);
// how many points the potion gives the character now; 0: there is no such potion
double Gives(int potionKind, const std::string& name);
// Fills the slot from the bag: with the potion chosen in the settings, else with the same kind as before, else with the
// weakest kind that gives `enough` points. If `enough` is 0, no other kind is taken.
void RefillSlot(int potionKind, double enough = 0);
bool IsRefilling(int potionKind);  // true until the server has confirmed the new potion
}  // namespace Potions
