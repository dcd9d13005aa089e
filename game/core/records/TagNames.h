// Tags that scene objects carry.
#pragma once
#include <string_view>

namespace TagNames {
inline constexpr std::string_view Player = "Player", Gold = "Gold", sword = "sword", skill = "skill",
                                  DetectLayer = "DetectLayer";
}  // namespace TagNames
