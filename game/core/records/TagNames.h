// Tags that tell code what kind of scene object it deals with, such as the one that has touched a trigger.
#pragma once
#include <string_view>

namespace TagNames {
inline constexpr std::string_view Player = "Player", Gold = "Gold", sword = "sword", skill = "skill",
                                  DetectLayer = "DetectLayer";
}  // namespace TagNames
