// Names of the figure files with the character's animations, one file for each set. Players' games send each other
// these names along with an animation.
#pragma once
#include "game/core/state/Account.h"

struct SkeletonNames {
    enum AnimType { Attack, Battle, Mine, Select, Normal, Skill, All };

    static std::string GetSkeletonString(AnimType type) {
        constexpr const char* sets[] = {"Attack", "Battle", "Mine", "Select", "Normal", "Skill"};
        bool man = GameInformation::CharacterPlayer == 0;
        if (type == All) return man ? "PVP_Male" : "PVP_Female";
        if (type < 0 || type > All) return "";
        return (man ? "Male" : "Female") + std::string(sets[type]) + "Skeleton";
    }
};
