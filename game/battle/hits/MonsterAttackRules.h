// What a monster's striking boxes do beside hurting: a row each.
#pragma once
#include "game/battle/hits/Hits.h"

struct MonsterAttackRules {
    bool limitsDodgePenalty;  // a high level costs at most 0.75 dodge; see Mode::dodges
    bool skills;              // a skill's share of health, and its stun
    bool drains;
    bool namesAttackerToPlayers, namesAttackerToCompanions;  // the monster's name and motion

    static const MonsterAttackRules& Of(Blow::Box box) {
        static constexpr MonsterAttackRules all[] = {{true, true, true, true, true},       // melee
                                                     {false, false, false, false, false},  // who stays inside
                                                     {true, true, false, true, false},     // a figure's shot
                                                     {false, true, false, false, false},   // a sheet's shot
                                                     {false, false, true, true, true}};    // snow
        return all[box];
    }
};
