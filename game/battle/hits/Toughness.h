// How kinds of monsters take hits: a row each.
#pragma once
#include "game/battle/monsters/EnemyControlEvent.h"

struct Toughness {
    bool boss, tower;
    bool givesWay;  // turns to who strikes, leaves its spot; a skill frees it and shows its spark
    bool sickens;   // the sword may freeze, poison, stun
    enum { Never, OnGround, Always } safeLying;  // from the sword; on the ground from companions, too
    bool missIsOver;                             // a swing that missed does not strike later
    bool skillsCritical;                         // the player's can be
    bool skillsMiss;  // companions' miss by level, and their plain hits by stars; else the other way round
    bool plainWeakens, skillsWeaken;  // companions' hits take from its strength

    static const Toughness& Of(const EnemyControlEvent& monster) {
        static constexpr Toughness all[] = {{false, false, true, true, Never, false, true, false, true, false},
                                            {true, false, true, false, OnGround, true, true, true, false, true},
                                            {true, false, false, false, Always, true, true, true, false, true},
                                            {true, true, false, false, Always, true, false, true, false, false}};
        return all[std::size_t(monster.m_eMonsterType) % 4];
    }
    bool SafeNow(EnemyControlEvent& monster) const { return safeLying != Never && monster.LiesDown(); }
};
