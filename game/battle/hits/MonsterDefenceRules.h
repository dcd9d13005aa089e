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
    // True: whether a companion's skill misses depends on levels, and whether its attack misses depends on the
    // companion's stars. False: the other way round. Nothing reads this, because `boss` decides it.
    bool companionSkillMissesDependOnLevel;
    bool companionHitsWeakenMonster, companionSkillsWeakenMonster;  // a companion's attack or skill can weaken it

    static const MonsterDefenceRules& Of(const EnemyControlEvent& monster) {
        // In the order of `EnemyControlEvent::EMonsterType`.
        static constexpr MonsterDefenceRules all[] = {
            {false, false, true, true, Never, false, true, false, true, false},
            {true, false, true, false, OnGround, true, true, true, false, true},
            {true, false, false, false, Always, true, true, true, false, true},
            {true, true, false, false, Always, true, false, true, false, false}};
        return all[std::size_t(monster.m_eMonsterType) % 4];
    }
    bool IsImmune(EnemyControlEvent& monster) const { return immuneWhileDown != Never && monster.IsLyingDown(); }
};
