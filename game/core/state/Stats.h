// The character's stats and what adds to them.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"
#include "game/core/records/CharacterReinforceData.h"

namespace GameInformation {

inline int Strength = 0;
inline int Intelligence = 0;
inline int Vitality = 0;
inline int Dexterity = 0;
inline float Agility = 0;
inline double AttackMin = 0;
inline double AttackMax = 0;
inline double ArmorPoints = 0;
inline double Defense = 0;  // defence used against monster damage
inline double MaxHp = 0;
inline double HpRegen = 0;  // health that the character regains at each tick in a stage
inline float MaxMp = 0;
inline float MpRegen = 0;         // mana regenerated per tick
inline float CriticalDamage = 0;  // critical damage multiplier
inline float CriticalRate = 0;    // critical hit chance
inline float returnDamage = 0;    // share of damage taken that is reflected to the attacker
inline float Dodge = 0;           // dodge chance (capped by MaxDodge)
inline float BaseDodge = 0;
inline float skillDamageBonus = 0;
inline double ExpBonus = 0;
inline double GoldDropBonus = 0;
inline float hitRate = 0;        // hit chance against monster dodge
inline float poisonBonus = 0;    // chance that a sword hit poisons
inline float freezeBonus = 0;    // chance that a sword hit freezes
inline float stunBonus = 0;      // chance that a sword hit stuns
inline float AddBossDamage = 0;  // extra damage against bosses

inline double CurHp = 0;
inline float CurMp = 0;
inline int PlayerLevel = 0;
// experience points of the current level (character load, stage clear answer, tutorial rewards)
inline std::int64_t Expirience = 0;

// The character's own stats, without equipment and bonuses, with the server's keys.
inline int BaseStrength = 0;          // "Char_STR"
inline int BaseIntelligence = 0;      // "Char_INT"
inline int BaseVitality = 0;          // "Char_VIT"
inline int BaseDexterity = 0;         // "Char_DEX"
inline float BaseAgility = 0;         // "Char_AGI"
inline float BaseCriticalDamage = 0;  // "Char_CRITDMG"

inline float PlayerMovementSpeed = 0;           // walking speed of the character in world units
inline float PlayerMovementSpeedTimescale = 0;  // speed of the walking animation, 1 being its normal speed
inline float PlayerAttackSpeed = 0;             // multiplier of the attack animation

inline int reinforceFailedCnt = 0;     // reinforcements that have failed, as the gauge shows them
inline int reinforceMaxCnt = 0;        // so many failures fill the gauge: the next one is sure to succeed
inline bool UnlockReinforce2 = false;  // the reinforcements of the second grade are unlocked
inline double power = 0;               // the character's combat power from the power ranking answer
inline int powerRank = 0;              // the character's place in the power ranking

inline float PoisonEffectDamage = 0;  // share of its full health that a poisoned monster loses at each tick
inline int PoisonDuration = 0;        // seconds
inline int FreezeDuration = 0;        // seconds
inline int StunDuration = 0;          // seconds
inline float FreezeEffect = 0;        // share of its defence that a frozen monster loses; nothing sets it

inline List<CharacterReinforceData> ReinforceDataList;
void ResetPetBuff();  // clears what companions add to the character, before a fight is loaded

inline float PetAdditionalHpRegenToPlayer = 0, PetAdditionalMpRegenToPlayer = 0, PetAdditionalAttackDamageToPlayer = 0,
             PetAdditionalAttackSpeedToPlayer = 0, PetAdditionalCritDamageToPlayer = 0;
inline float PetAdditionalCritRateToPlayer = 0, PetAdditionalSkillBonusDamageToPlayer = 0,
             PetAdditionalHitRateToPlayer = 0, PetAdditionalDefToPlayer = 0, PetAdditionalDodgeRateToPlayer = 0;
inline float PetAdditionalArmorPointsToPlayer = 0, PetAdditionalReturnDamageToPlayer = 0,
             PetAdditionalPoisonToPlayer = 0, PetAdditionalStunToPlayer = 0, PetAdditionalFreezeToPlayer = 0;
inline float AccessoryATK = 0;
inline int ArmorHighestLevel = 0, Critical = 0;
inline double GuildATK = 0, GuildDefenseBonus = 0, Fees = 0;

// What learnt skills add to the stats.
inline float SkillAdditionalAttack = 0, SkillAdditionalHPRegen = 0, SkillAdditionalHP = 0, SkillAdditionalDefense = 0;

}  // namespace GameInformation
