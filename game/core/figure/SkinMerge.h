// Costumes that change a figure's whole upper or lower body.
#pragma once
#include <array>

#include "game/core/Game.h"

struct SkinMerge {
    // Upper and lower part of the own character's costume. "0", "" and "Armor1" mean no costume.
    static inline std::string CostumPart1 = "Armor1", CostumPart2 = "Armor1";
    // Costumes on the character select screen: upper and lower part at 0 and 1 for the man, at 4 and 5 for the woman.
    static inline std::array<std::string, 8> CostumCharacterSelect{"0", "0", "0", "0", "0", "0", "0", "0"};

    static void Choose(int place);  // makes both parts those of a character on that screen; place: 0 man, 1 woman
    static bool IsCostume(std::string_view name) { return !name.empty() && name != "0" && name != "Armor1"; }
    static std::string Of(std::string_view costume) { return std::string(costume.substr(0, costume.find(' '))); }
    static bool CoversWholeBody(std::string_view upperCostume, int gender);  // some costumes cover the lower body, too
    static void SetSkin(Ref<SkeletonAnimation> skeleton, const std::string& upper, const std::string& lower);
};
