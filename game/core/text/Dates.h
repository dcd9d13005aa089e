// Dates as each language writes them.
#pragma once
#include <string>

namespace engine {
struct DateTime;
}

std::string MonthText(engine::DateTime date);  // "December"
std::string DateText(engine::DateTime date);   // "December 24"
