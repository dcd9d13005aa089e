// A character's values for fights, from its level, what it wears and what it has reinforced.
#pragma once
#include <array>

#include "sandbox/flow/Players.h"

namespace sandbox {

constexpr int maxStamina = 50, secondsPerStamina = 300;  // one point comes back in that time

// Adds the stamina that has come back since it was last counted.
void RegenerateStamina(Character& character);

// Adds experience. Returns how many levels the character has gained; each gives it a skill point.
int AddExperience(Character& character, std::int64_t experience);

struct Stats {
    int strength, intelligence, vitality, dexterity, agility;
    double attackMin, attackMax, armor, defense, hp, mp;
    double criticalDamage, bossDamage;
    std::array<double, std::size_t(Gain::Size)> gains{};
    double BaseDodge() const { return agility / 450.; }
};
Stats StatsOf(const Character& character);
Json StatsToJson(const Stats& stats);  // for each answer to a request that changes them

}  // namespace sandbox
