// What a character can do: by its level, what it wears and what was reinforced.
#pragma once
#include <array>

#include "sandbox/flow/Players.h"

namespace sandbox {

constexpr int maxStamina = 50, secondsPerStamina = 300;  // one point comes back in that time

void RegenerateStamina(Character& character);  // by the time that has passed

int Rise(Character& character, std::int64_t experience);  // by as many levels; each brings a skill point

struct Stats {
    int strength, intelligence, vitality, dexterity, agility;
    double attackMin, attackMax, armor, defense, hp, mp;
    double criticalDamage, bossDamage;
    std::array<double, std::size_t(Gain::Size)> gains{};
    double BaseDodge() const { return agility / 450.; }
};
Stats StatsOf(const Character& character);
Json StatsToJson(const Stats& stats);  // as every answer carries it that changes stats

}  // namespace sandbox
