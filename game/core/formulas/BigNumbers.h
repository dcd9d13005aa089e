// Texts for numbers that are too long for a label: whole below a million, then in thousands (K), millions (M) and so
// on.
#pragma once
#include <string>

namespace GameFormulas {

std::string DamageViewType(double d_damage);          // units from T on are red
std::string DamageViewTypeTwo(double d_damage);       // every unit is yellow; for damage in battle
std::string DamageViewTypeNotColor(double d_damage);  // without colours
std::string DetailWindowDamageViewType(double d_damage, bool isUseColor = false, bool existComma = false);
// Returns the unit that DetailWindowDamageViewType shows: 1000 for K. If numbers are rounded to it first, the shown
// numbers add up correctly.
double DetailWindowRoundingUnit(double value);

}  // namespace GameFormulas
