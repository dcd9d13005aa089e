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
    return float(DamageReductionByDefense(defense, monsterLevel, bonus) -
                 (monsterLevel - GameInformation::ArmorHighestLevel) / 40);
}

double PlayerTotalDamage(double playerAttack, double monsterDef, bool isCritical) {
    double damage = playerAttack - monsterDef;
    if (damage <= 0) damage = 1;
    return isCritical ? damage * double(GameInformation::CriticalDamage) : damage;
}
double SkillDamage(double totalDamage, float share, int method) {
    if (method == 1) return totalDamage + double(share) * totalDamage;
    return method == 2 ? double(share) * totalDamage : 0;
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
                                                    {"Skill", enemy.skill1Ratio}};
    for (auto& [word, ratio] : ratios)
        if (animName.find(word) != animName.npos) return attack * double(ratio);
    return attack;
}

bool MissChanceDamagePetToMonster(int petStar, int monsterLevel) {
    constexpr int bandFrom[] = {1, 22, 32, 53, 63, 73};
    constexpr float lowest[] = {0, .1f, .3f, .5f, .7f, .9f}, highest[] = {0, .2f, .4f, .6f, .8f, 1};
    int band = 5;
    while (band > 0 && monsterLevel >= 1 && monsterLevel < bandFrom[band]) band--;
    float roll = Random(.01f, 1.01f);
    int index = band - (petStar - 1);
    if (petStar < 1 || petStar > 6 || index < 0) return false;
    float threshold = Random(lowest[index], highest[index]);
    return threshold > 0 && roll <= threshold;
}

}  // namespace GameFormulas
