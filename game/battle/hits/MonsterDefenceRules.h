// How kinds of monsters take hits: a row each.
#pragma once
#include "game/battle/monsters/EnemyControlEvent.h"

struct MonsterDefenceRules {
    bool boss, tower;
    bool leavesSpotWhenHit;   // turns to who strikes, leaves its spot; a skill frees it and shows its spark
    bool takesStatusEffects;  // the sword may freeze, poison, stun
    enum { Never, OnGround, Always } immuneWhileDown;  // from the sword; on the ground from companions, too
    bool missEndsSwing;                                // a swing that missed does not strike later
    bool playerSkillsCanBeCritical;                    // the player's can be
    bool companionSkillsMissByLevel;  // companions' miss by level, and their plain hits by stars; else the other way
                                      // round
    bool companionHitsWeaken, companionSkillsWeaken;  // companions' hits take from its strength

    static const MonsterDefenceRules& Of(const EnemyControlEvent& monster) {
        static constexpr MonsterDefenceRules all[] = {
            {false, false, true, true, Never, false, true, false, true, false},
            {true, false, true, false, OnGround, true, true, true, false, true},
            {true, false, false, false, Always, true, true, true, false, true},
            {true, true, false, false, Always, true, false, true, false, false}};
        return all[std::size_t(monster.m_eMonsterType) % 4];
    }
    bool IsImmune(EnemyControlEvent& monster) const { return immuneWhileDown != Never && monster.LiesDown(); }
};
