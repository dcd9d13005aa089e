// What raised stats add to a character, and what the next level costs.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

enum class Reinforced { Attack, Defense, Hp, Mp, CriticalDamage, BossDamage, Size };

struct Reinforcement {
    static double Bonus(const Character& character, Reinforced stat);  // over all grades; HP in points, others percent
    static bool CanReinforce(Character character);                     // something, with its gold or diamonds
    static inline int chance = 60;                                     // percent, of an attempt in the second grade
};

}  // namespace sandbox
