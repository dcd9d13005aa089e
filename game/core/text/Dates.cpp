#include "game/core/text/Dates.h"

#include "engine/data/Format.h"
#include "game/core/text/Localization.h"

std::string MonthText(DateTime date) { return Localization::Localize(std::to_string(date.Month()) + "Mon"); }
std::string DateText(DateTime date) { return Format(Localization::Localize("{1} {0}"), MonthText(date), date.Day()); }
