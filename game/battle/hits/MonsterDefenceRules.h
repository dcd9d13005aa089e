// How each kind of monster takes hits.
#pragma once
#include "game/battle/monsters/EnemyControlEvent.h"

struct MonsterDefenceRules {
    bool boss = false, tower = false;
    // a hit makes it give up its spot beside the target; skills also show their spark
    bool leavesAttackSpotWhenHit = false;
    bool takesStatusEffects = false;  // the player's sword may freeze, poison or stun it
    bool isImmuneWhileDown = false;   // sword and companions cannot hit it while it lies on the ground
    bool missEndsSwing = false;       // a swing that has missed cannot hit any more
    bool playerSkillsCanBeCritical = false;
    bool companionHitsWeakenMonster = false, companionSkillsWeakenMonster = false;

    static const MonsterDefenceRules& Of(const EnemyControlEvent& monster) {
        static constexpr MonsterDefenceRules ordinary{.leavesAttackSpotWhenHit = true,
                                                      .takesStatusEffects = true,
                                                      .playerSkillsCanBeCritical = true,
                                                      .companionHitsWeakenMonster = true},
            stageBoss{.boss = true,
                      .leavesAttackSpotWhenHit = true,
                      .isImmuneWhileDown = true,
                      .missEndsSwing = true,
                      .playerSkillsCanBeCritical = true,
                      .companionSkillsWeakenMonster = true},
            raidBoss{.boss = true,
                     .isImmuneWhileDown = true,
                     .missEndsSwing = true,
                     .playerSkillsCanBeCritical = true,
                     .companionSkillsWeakenMonster = true},
            towerBoss{.boss = true, .tower = true, .isImmuneWhileDown = true, .missEndsSwing = true};
        static constexpr const MonsterDefenceRules* all[] = {&ordinary, &stageBoss, &raidBoss, &towerBoss};
        return *all[std::size_t(monster.m_eMonsterType) % std::size(all)];  // in the order of `EMonsterType`
    }
    bool IsImmune(EnemyControlEvent& monster) const { return isImmuneWhileDown && monster.IsLyingDown(); }
};
