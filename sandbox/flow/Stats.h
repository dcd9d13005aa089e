// A character's values for fights, from its level, what it wears and what it has reinforced.
#pragma once
#include <array>

#include "sandbox/flow/Players.h"

namespace sandbox {

constexpr int maxStamina = 50, secondsPerStamina = 300;  // one point comes back in that time

void RegenerateStamina(Character& character);  // by the time that has passed

// adds experience; returns how many levels it rose, each with a skill point
int Rise(Character& character, std::int64_t experience);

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
