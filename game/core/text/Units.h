// Numbers with their unit, as the player's language writes them.
#pragma once
#include <string>
#include <string_view>

std::string TierText(int number);                                        // "Tier 3"
std::string WithUnit(const std::string& number, std::string_view unit);  // "3 d", but "3일" without a blank
inline std::string WithUnit(int number, std::string_view unit) { return WithUnit(std::to_string(number), unit); }
