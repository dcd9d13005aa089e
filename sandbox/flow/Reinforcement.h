// The levels that a character has bought for its stats, and their bonuses.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

enum class Reinforced { Attack, Defense, Hp, Mp, CriticalDamage, BossDamage, Size };

struct Reinforcement {
    // Returns the sum over all grades: for HP in points, for the other stats in percent.
    static double Bonus(const Character& character, Reinforced stat);
    static bool CanReinforce(const Character& character);  // whether it can pay for any next level now
    static inline int chance = 60;  // of success, in percent; only attempts in the second grade can fail
};

}  // namespace sandbox
