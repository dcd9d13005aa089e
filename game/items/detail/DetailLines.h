// What there is to say of a thing, line by line.
#pragma once
#include "game/items/Thing.h"

struct DetailLine {
    std::string name, value;
    Color color = White;
};
List<DetailLine> DetailLines(const Thing& thing);
std::string LocalizedName(const Thing& thing);                    // its name in the player's language
std::string NameWithUpgrades(const Thing& thing, int count = 1);  // with its upgrades: "Sword+3"; none without a thing
std::string DescriptionOf(const Thing& thing);                    // a sentence or two, maybe none
int RequiredLevelOf(const Thing& thing);  // from which on it can be worn; 0: whatever one's level

// How much better than what is worn in its place: 0.1 is 10 %. None if nothing is, or they cannot be compared.
std::optional<float> GainOverWorn(const Thing& thing);
std::string GainText(const Thing& thing);  // "+12%" in green, "-90%" in red; empty: alike, worn or no piece
int Compared(const Thing& thing);  // 1 better, or its place is empty; -1 worse; 0 alike, worn, or nothing to compare
