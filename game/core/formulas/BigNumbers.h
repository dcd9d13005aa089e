// Numbers that outgrow every label: whole below a million, then in thousands (K), millions (M) and so on.
#pragma once
#include <string>

namespace GameFormulas {

std::string DamageViewType(double d_damage);          // the largest units red
std::string DamageViewTypeTwo(double d_damage);       // every unit yellow: damage in battle
std::string DamageViewTypeNotColor(double d_damage);  // plain
std::string DetailWindowDamageViewType(double d_damage, bool isUseColor = false, bool existComma = false);
double DetailWindowRoundingUnit(double value);  // in which that is shown: what is rounded to it adds up in view, too

}  // namespace GameFormulas
