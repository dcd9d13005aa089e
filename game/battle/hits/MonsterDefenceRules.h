// How each kind of monster takes hits.
#pragma once
#include "game/battle/monsters/EnemyControlEvent.h"

struct MonsterDefenceRules {
    bool boss, tower;
    bool leavesAttackSpotWhenHit;  // a hit makes it give up its spot beside the target; skills also show their spark
    bool takesStatusEffects;       // the player's sword may freeze, poison or stun it
    // Sword and companions cannot hit a monster that lies on the ground; `OnGround` and `Always` mean the same.
    enum { Never, OnGround, Always } immuneWhileDown;
    bool missEndsSwing;  // a swing that has missed cannot hit any more
    bool playerSkillsCanBeCritical;
    bool companionHitsWeakenMonster, companionSkillsWeakenMonster;  // a companion's attack or skill can weaken it

    static const MonsterDefenceRules& Of(const EnemyControlEvent& monster) {
        // In the order of `EnemyControlEvent::EMonsterType`.
        static constexpr MonsterDefenceRules all[] = {{false, false, true, true, Never, false, true, true, false},
                                                      {true, false, true, false, OnGround, true, true, false, true},
                                                      {true, false, false, false, Always, true, true, false, true},
                                                      {true, true, false, false, Always, true, false, false, false}};
        return all[std::size_t(monster.m_eMonsterType) % 4];
    }
    bool IsImmune(EnemyControlEvent& monster) const { return immuneWhileDown != Never && monster.IsLyingDown(); }
};
