#include "game/core/formulas/GameFormulas.h"

#include "engine/core/Scenes.h"
#include "game/core/state/Stats.h"

namespace GameFormulas {

double PlayerHP(int playerLvl, int playerVit, float bonusHp) {
    double hp = playerLvl * playerVit + 95;
    return Round(hp + double(bonusHp) * hp);
}
int PlayerMP(int playerLvl, int playerInt, float bonusMp) {
    float mp = float(playerLvl * playerInt) / 1.35f + 19;
    mp += mp * bonusMp;
    return RoundToInt(mp * 1.4f);
}

int PlayerBaseDefense(float playerStr, float bonusDef) { return RoundToInt(bonusDef + playerStr * .5f); }
double PlayerTotalDefense(double, double totalArmorDef) { return Round(totalArmorDef / 5) + 1; }

static double DamageReductionByDefense(double defense, int monsterLevel, float bonus) {
    return defense / (monsterLevel * 11 + defense) + double(.03f) + double(bonus);
}
float PlayerDefPercentageSameOrLowerLevel(double defense, int monsterLevel, float bonus) {
    return float(DamageReductionByDefense(defense, monsterLevel, bonus));
}
float PlayerDefPercentageHigherLevel(double defense, int monsterLevel, float bonus) {
    int lost = (monsterLevel - GameInformation::ArmorHighestLevel) / 40;  // only whole steps of 40 levels count
    return float(DamageReductionByDefense(defense, monsterLevel, bonus) - lost);
}

double PlayerTotalDamage(double playerAttack, double monsterDef, bool isCritical) {
    double damage = playerAttack - monsterDef;
    if (damage <= 0) damage = 1;
    return isCritical ? damage * double(GameInformation::CriticalDamage) : damage;
}
double SkillDamage(double totalDamage, float share, int method) {
    constexpr int addsToBlow = 1, replacesBlow = 2;
    if (method == addsToBlow) return totalDamage + double(share) * totalDamage;
    return method == replacesBlow ? double(share) * totalDamage : 0;
}
double TotalMonsterDamage(double monsterAttack, double playerDef) {
    double damage = monsterAttack - playerDef;
    return damage <= 0 ? 1 : damage;
}

double MonsterSkillDamage(double attack, std::string_view animName, const SkillDamageRatios& enemy) {
    if (Scenes::Active() != "BossRaid") return attack;
    const std::pair<const char*, float> ratios[] = {{"AOE", enemy.aoeRatio},
                                                    {"Skill2", enemy.skill2Ratio},
                                                    {"Skill3", enemy.skill3Ratio},
                                                    {"Skill", enemy.skill1Ratio}};  // last: the others contain it
    for (auto& [word, ratio] : ratios)
        if (animName.find(word) != animName.npos) return attack * double(ratio);
    return attack;
}

bool MissChanceDamagePetToMonster(int petStar, int monsterLevel) {
    // From each of these levels on, a companion needs one more star to be the monster's match. It misses more often for
    // each star that it lacks.
    constexpr int levels[] = {1, 22, 32, 53, 63, 73};
    constexpr float lowestChance[] = {0, .1f, .3f, .5f, .7f, .9f}, highestChance[] = {0, .2f, .4f, .6f, .8f, 1};
    int monsterStar = 6;  // also for a level below 1
    if (monsterLevel >= 1)
        while (monsterLevel < levels[monsterStar - 1]) monsterStar--;
    float roll = Random(.01f, 1.01f);
    int lackingStars = monsterStar - petStar;
    if (petStar < 1 || petStar > 6 || lackingStars < 0) return false;
    float missChance = Random(lowestChance[lackingStars], highestChance[lackingStars]);
    return missChance > 0 && roll <= missChance;
}

}  // namespace GameFormulas
