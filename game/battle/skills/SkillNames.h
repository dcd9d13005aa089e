// The conditions for learning each skill.
#pragma once
#include "game/core/Game.h"

struct SkillNames {
    static constexpr const char *SKILL_BASH = "Bash", *SKILL_CHARGE = "Charge", *SKILL_BLADE_RAIN = "Blade Rain",
                                *SKILL_FATAL_SLASH = "Fatal Slash", *SKILL_MADNESS = "Madness",
                                *SKILL_RAGING_FORCE = "Raging Force", *SKILL_TORNADO_SLASH = "Tornado Slash",
                                *SKILL_SWORD_CANNON = "Sword Cannon", *SKILL_SWORD_IMPACT = "Sword Impact",
                                *SKILL_UNLIMITED_BLADES = "Unlimited Blades";

    // Both return the condition as a text in the player's language; "" if the skill has none.
    static std::string GetCondition(int skill_id);
    static std::string Get_Short_Condition(int skill_id);
    static bool IsConditionMet(int skill_id);
};
