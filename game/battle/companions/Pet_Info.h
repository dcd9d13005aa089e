// A companion's numbers on the field.
#pragma once
#include "game/core/Game.h"

struct Numbers;

class Pet_Info : public Component {
public:
    double origPetHp = 0, tempPetHp = 0, petDef = 0, Defence = 0;  // what it has by itself, and by what it wears
    double petAtkMin = 0, petAtkMax = 0, m_PVPpetAtkMin = 0, m_PVPpetAtkMax = 0;
    int petLevel = 1, petStar = 1, ownerLevel = 1;
    float HitRate = 0, Dodge = 0, DamageReflection = 0;  // in percent
    float CriticalRate = 0;                              // a share
    double CriticalDamage = 0, SkillDamage = 0;          // on top of 1.25; in percent
    bool isSummon = false;

    Numbers AsNumbers() const;
};
