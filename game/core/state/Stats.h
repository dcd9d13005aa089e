// The character's stats and what adds to them.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"
#include "game/core/records/CharacterReinforceData.h"

namespace GameInformation {

inline int Strength = 0;            // strength
inline int Intelligence = 0;        // intelligence
inline int Vitality = 0;            // vitality
inline int Dexterity = 0;           // dexterity
inline float Agility = 0;           // agility
inline double AttackMin = 0;        // lowest attack damage
inline double AttackMax = 0;        // highest attack damage
inline double ArmorPoints = 0;      // armour points
inline double Defense = 0;          // defence used against monster damage
inline double MaxHp = 0;            // maximum health
inline double HpRegen = 0;          // health regenerated per regeneration tick of the stage driver
inline float MaxMp = 0;             // maximum mana
inline float MpRegen = 0;           // mana regenerated per tick
inline float CriticalDamage = 0;    // critical damage multiplier
inline float CriticalRate = 0;      // critical hit chance
inline float returnDamage = 0;      // share of damage taken that is reflected to the attacker
inline float Dodge = 0;             // dodge chance (capped by MaxDodge)
inline float BaseDodge = 0;         // the character's base dodge chance
inline float skillDamageBonus = 0;  // bonus to skill damage
inline double ExpBonus = 0;         // experience bonus
inline double GoldDropBonus = 0;    // gold drop bonus
inline float hitRate = 0;           // hit chance against monster dodge
inline float poisonBonus = 0;       // chance that a sword hit poisons
inline float freezeBonus = 0;       // chance that a sword hit freezes
inline float stunBonus = 0;         // chance that a sword hit stuns
inline float AddBossDamage = 0;     // extra damage against bosses

inline double CurHp = 0;     // current health
inline float CurMp = 0;      // current mana
inline int PlayerLevel = 0;  // the character's level
inline std::int64_t Expirience =
    0;  // experience points of the current level (character load, stage clear answer, tutorial rewards)

inline int BaseStrength = 0;          // "Char_STR"
inline int BaseIntelligence = 0;      // "Char_INT"
inline int BaseVitality = 0;          // "Char_VIT"
inline int BaseDexterity = 0;         // "Char_DEX"
inline float BaseAgility = 0;         // "Char_AGI"
inline float BaseCriticalDamage = 0;  // "Char_CRITDMG"

inline float PlayerMovementSpeed = 0;           // walking speed of the character in world units
inline float PlayerMovementSpeedTimescale = 0;  // multiplier of the walking animation and fixed-step movement
inline float PlayerAttackSpeed = 0;             // multiplier of the attack animation

inline int reinforceFailedCnt = 0;     // failed reinforcement attempts counted towards the limited-product gauge
inline int reinforceMaxCnt = 0;        // the gauge's maximum
inline bool UnlockReinforce2 = false;  // the second reinforcement slot is unlocked
inline double power = 0;               // the character's combat power from the power ranking answer
inline int powerRank = 0;              // the character's place in the power ranking

inline float PoisonEffectDamage = 0;  // poison damage per tick
inline int PoisonDuration = 0;        // poison duration
inline int FreezeDuration = 0;        // freeze duration
inline int StunDuration = 0;          // stun duration
inline float FreezeEffect = 0;        // read by the monster code as the freeze strength

inline List<CharacterReinforceData> ReinforceDataList;
void ResetPetBuff();  // what companions add: nothing outlives a change of scene

inline float PetAdditionalHpRegenToPlayer = 0, PetAdditionalMpRegenToPlayer = 0, PetAdditionalAttackDamageToPlayer = 0,
             PetAdditionalAttackSpeedToPlayer = 0, PetAdditionalCritDamageToPlayer = 0;
inline float PetAdditionalCritRateToPlayer = 0, PetAdditionalSkillBonusDamageToPlayer = 0,
             PetAdditionalHitRateToPlayer = 0, PetAdditionalDefToPlayer = 0, PetAdditionalDodgeRateToPlayer = 0;
inline float PetAdditionalArmorPointsToPlayer = 0, PetAdditionalReturnDamageToPlayer = 0,
             PetAdditionalPoisonToPlayer = 0, PetAdditionalStunToPlayer = 0, PetAdditionalFreezeToPlayer = 0;
inline float AccessoryATK = 0;
inline int ArmorHighestLevel = 0, Critical = 0;
inline double GuildATK = 0, GuildDefenseBonus = 0, Fees = 0;

inline float SkillAdditionalAttack = 0, SkillAdditionalHPRegen = 0, SkillAdditionalHP = 0,
             SkillAdditionalDefense = 0;  // of learnt skills

}  // namespace GameInformation
