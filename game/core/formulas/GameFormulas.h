// How base values become stats, and hits become damage. Everything is worked out from the arguments; only the critical
// multiplier and the highest armour's level come from the game state.
#pragma once
#include "game/core/Game.h"

struct SkillDamageRatios {  // how much harder a boss's skills hit
    float aoeRatio = 1, skill1Ratio = 1, skill2Ratio = 1, skill3Ratio = 1;
};

namespace GameFormulas {

inline int PlayerVit(int baseVit, int bonusVit = 0) { return baseVit + bonusVit; }
inline int PlayerInt(int baseInt, int bonusInt = 0) { return baseInt + bonusInt; }
inline int PlayerStr(int baseStr, int bonusStr = 0) { return baseStr + bonusStr; }
inline int PlayerDex(int baseDex, int bonusDex = 0) { return baseDex + bonusDex; }
inline float PlayerAgi(float baseAgi, float bonusAgi) { return baseAgi + bonusAgi; }
inline float PlayerCritDamage(float baseCritDmg, float bonusCritDmg) { return baseCritDmg + bonusCritDmg; }
inline float PlayerDodgeDamage(float agi) { return agi / 4.5f / 100; }
inline float PlayerCritRate(float playerDex, float bonusCrit = 0) { return playerDex / 3.88f / 100 + bonusCrit; }
double PlayerHP(int playerLvl, int playerVit, float bonusHp = 0);
inline float PlayerHpRegen(int playerVit) { return float(playerVit) / 30.33f + .3f; }
int PlayerMP(int playerLvl, int playerInt, float bonusMp = 0);
inline float PlayerMpRegen(int playerInt) { return float(playerInt) / 30.33f + .3f; }

int PlayerBaseDefense(float playerStr, float bonusDef = 0);
inline double PlayerTotalArmorDef(double shirtDef, double pantsDef, double gauntletDef, double shoesDef,
                                  double helmDef) {
    return shirtDef + pantsDef + gauntletDef + shoesDef + helmDef;
}
double PlayerTotalDefense(double basePlayerDef, double totalArmorDef);
float PlayerDefPercentageSameOrLowerLevel(double playerTotalDef, int monsterLevel, float bonusPlayerDefPerc);
float PlayerDefPercentageHigherLevel(double playerTotalDef, int monsterLevel, float bonusPlayerDefPerc);

inline double PlayerMinATK(int, int currentSTR, double weaponATK_MIN = 0) { return currentSTR + weaponATK_MIN; }
inline double PlayerMaxATK(int, int currentSTR, double weaponATK_MAX = 0) { return currentSTR + weaponATK_MAX; }

double PlayerTotalDamage(double playerAttack, double monsterDef, bool isCritical);
double SkillDamage(double totalDamage, float skillDamagePercentage, int skillAttackMethod);
inline double ArenaPvPDamage(double dealer_ATK, double receiver_DEF) { return dealer_ATK - receiver_DEF; }
inline double PetTotalDamage(double petAttack, double monsterDef) { return petAttack - monsterDef; }
double TotalMonsterDamage(double monsterAttack, double playerDef);
// In a raid, the name of the monster's animation decides which ratio applies.
double MonsterSkillDamage(double monsterAttack, std::string_view animName, const SkillDamageRatios& skillRatios);
// Whether a companion's hit misses: the stronger the monster and the fewer stars the companion has, the more often.
bool MissChanceDamagePetToMonster(int petStar, int monsterLevel);

}  // namespace GameFormulas
