// Texts about a thing: its name, its bonuses, and how it compares with the worn one.
#pragma once
#include "game/items/Thing.h"

struct DetailLine {
    std::string name, value;
    Color color = White;
};
List<DetailLine> DetailLines(const Thing& thing);
std::string OptionText(const AccessoryItem& accessory, int option);  // "Stun 5% up", with the number in light green
std::string LocalizedName(const Thing& thing);                       // its name in the player's language
std::string NameWithUpgrades(const Thing& thing, int count = 1);  // "Sword +3", or "Sword +3 (2)"; "" without a thing
std::string DescriptionOf(const Thing& thing);                    // a sentence or two; may be empty
int RequiredLevelOf(const Thing& thing);  // the character's level from which it can be worn; 0: any

// How much stronger the thing is than the one worn in its place: 0.1 is 10 %. Empty if there is nothing to compare.
std::optional<float> StrengthGainOverWorn(const Thing& thing);
// "+12%" in green, "-90%" in red. Empty if both are equally strong, if they cannot be compared, or if the thing itself
// is worn.
std::string StrengthGainText(const Thing& thing);
int Compared(const Thing& thing);  // 1 better, or its place is empty; -1 worse; 0 alike, worn, or nothing to compare
