// What the players' games in one room send each other about companions and monsters.
#pragma once
#include <tuple>

struct PetStat {
    double tempPetHp = 0;
    bool isFreeze = false;
    int PlayerLevel = 0;  // of the companion's owner

    auto Fields() { return std::tie(tempPetHp, isFreeze, PlayerLevel); }
};

struct EnemyStat {
    double tempEnemyHp = 0, tempBossHp = 0, DrainDamage = 0, DrainHeal = 0;
    int ImageCount = 0;

    auto Fields() { return std::tie(tempEnemyHp, tempBossHp, DrainDamage, DrainHeal, ImageCount); }
};
