// Texts for numbers that are too long for a label: whole below a million, then in thousands (K), millions (M) and so
// on.
#pragma once
#include <string>

namespace GameFormulas {

std::string DamageViewType(double d_damage);          // units from T on are red
std::string DamageViewTypeTwo(double d_damage);       // every unit yellow: damage in battle
std::string DamageViewTypeNotColor(double d_damage);  // without colours
std::string DetailWindowDamageViewType(double d_damage, bool isUseColor = false, bool existComma = false);
// The unit that DetailWindowDamageViewType shows: numbers rounded to it also add up for the reader.
double DetailWindowRoundingUnit(double value);

}  // namespace GameFormulas
