// What each kind of a monster's striking boxes does besides damage.
#pragma once
#include "game/battle/hits/Hits.h"

struct MonsterAttackRules {
    // True: however high the monster's level is, it lowers the player's chance to dodge by at most 0.75; but in modes
    // without `Mode::allowsDodging` he cannot dodge these hits at all.
    bool limitsDodgePenalty = false;
    bool appliesSkillEffects = false;  // takes a share of health and stuns, if the monster's skill does
    bool drains = false;
    // Whether a hit passes the monster's name and motion on to the struck player, and to the struck companion.
    bool tellsPlayersAttackerName = false, tellsCompanionsAttackerName = false;

    static const MonsterAttackRules& Of(Blow::Box box) {
        static constexpr MonsterAttackRules melee{.limitsDodgePenalty = true,
                                                  .appliesSkillEffects = true,
                                                  .drains = true,
                                                  .tellsPlayersAttackerName = true,
                                                  .tellsCompanionsAttackerName = true},
            staying{},
            figureShot{.limitsDodgePenalty = true, .appliesSkillEffects = true, .tellsPlayersAttackerName = true},
            sheetShot{.appliesSkillEffects = true},
            snow{.drains = true, .tellsPlayersAttackerName = true, .tellsCompanionsAttackerName = true};
        static constexpr const MonsterAttackRules* all[] = {&melee, &staying, &figureShot, &sheetShot, &snow};
        return *all[box];  // in the order of `Blow::Box`
    }
};
