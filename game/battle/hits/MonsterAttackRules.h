// What each kind of a monster's striking boxes does besides damage.
#pragma once
#include "game/battle/hits/Hits.h"

struct MonsterAttackRules {
    // True: however high the monster's level is, it lowers the player's chance to dodge by at most 0.75; but in modes
    // without `Mode::allowsDodging` he cannot dodge these hits at all.
    bool limitsDodgePenalty;
    bool skills;  // takes a share of health and stuns, if the monster's skill does
    bool drains;
    // Whether a hit passes the monster's name and motion on to the struck player, and to the struck companion.
    bool tellsPlayersAttackerName, tellsCompanionsAttackerName;

    static const MonsterAttackRules& Of(Blow::Box box) {
        static constexpr MonsterAttackRules all[] = {{true, true, true, true, true},       // melee
                                                     {false, false, false, false, false},  // inside a box that stays
                                                     {true, true, false, true, false},     // a shot drawn as a figure
                                                     // a shot drawn from a sheet of pictures
                                                     {false, true, false, false, false},
                                                     {false, false, true, true, true}};  // the snow lady's skill
        return all[box];
    }
};
