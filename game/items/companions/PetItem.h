// A companion: who it is, how strong, what its skill does, and what it wears.
#pragma once
#include "game/items/accessories/AccessoryItem.h"

struct PetItem : ParentInventorySlotData {
    enum class SlotState { EMPTY, FULL, LOCKED, SIZE };
    enum class PetGrade { EMPTY, ONESTAR, TWOSTAR, THREESTAR, FOURSTAR, FIVESTAR, SIXSTAR, SEVENSTAR, SIZE };

    PetItem() { slotIndex = -1; }  // a place of a list without a companion

    SlotState petSlotState = SlotState::LOCKED;
    std::string petName;  // of its kind: for texts, its picture and its figure
    std::string petType;  // "Fighter", "Tanker", "Assassin", "Archer", "Mage", "SupportBuff", "SupportDeBuff"
    int petPrice = 0;
    bool premiumCompanion = false;
    PetGrade petGrade = PetGrade::EMPTY;
    int petLevel = 0, petStrengthenLevel = 0, petMaxStrengthenLevel = 0, petLoyalty = 0;
    float pveCurrentEXP = 0, pveRequiredEXP = 0;
    float strengthenCurrentEXP = 0, strengthenRequiredEXP = 0, strengthenEXPGiven = 0;
    ItemStatus petEquipStatusPVE = ItemStatus::UNEQUIPPED, petEquipStatusPVP = ItemStatus::UNEQUIPPED;
    int petPositionIndex = 1;  // in battle: 1, 2 in front, 3, 4 behind

    // Before options, upgrades and runes; below are the values that count.
    double petMaxHP = 0, petCurHP = 0, petDefense = 0, petAttackMin = 0, petAttackMax = 0, petPVPAttackMin = 0,
           petPVPAttackMax = 0;
    float petAttackSpeed = 0, petCritRate = 0, petCritDamageMultiplier = 0;
    double petNextMaxHP = 0, petNextDefense = 0, petNextAttackMin = 0, petNextAttackMax = 0;
    float petNextAttackSpeed = 0, petNextCritRate = 0, petNextCritDamageMultiplier = 0;
    float petAttackMultiplier = 0, petHPMultiplier = 0, petDefMultiplier = 0, petAttackSpeedMultiplier = 0,
          petCritRateMultiplier = 0, petCritDamageUpgradeMultiplier = 0;

    float petBonusAttack = 0, petBonusDefense = 0, petBonusCriticalDamage = 0, petBonusCriticalRate = 0;  // upgrades
    float petRuneAttack1 = 0, petRuneAttack2 = 0, petRuneDefense1 = 0, petRuneDefense2 = 0, petRuneHP1 = 0,
          petRuneHP2 = 0;
    Shared<AccessoryItem> AmuletData, Ring1Data, Ring2Data;
    std::array<Shared<AccessoryItem>*, 3> Accessories() { return {&AmuletData, &Ring1Data, &Ring2Data}; }

    double GetOptionValue(AccessoryItem::ItemOptions kind) const;  // accessories, upgrades and runes together
    double MaxHP() const;
    double AttackMax() const;
    double AttackMin() const;
    double Defense() const;
    float CritRate() const;
    double CritDamage() const;
    float HitRate() const;
    double SkillDamage() const;
    float Dodge() const;
    float ReturnDamage() const;

    // --- Its skill

    std::string petSkillName;
    float petSkillTime = 0, petSkillDamageMultiplier = 0;
    int petBuff = 0;  // the buff that the character has while this one is in the team
    int petBuffOptionType = 0;
    float petBuffOptionValue = 0;
    bool skillBuffIncludeItself = false, skillBuffIncludeCompanion = false, skillBuffIncludePlayer = false;
    bool skillDebuff = false;                  // weakens monsters
    bool isBulletSkillFollowPosition = false;  // its effect stays with whom it reaches
    bool isSkillAOEOnAndOff = false;           // whoever comes back into its area is reached again

    // Below these shares of health and mana it helps the character.
    float PetHpRequiredToPlayer = 0, PetHpRegenRequiredToPlayer = 0, PetMpRequiredToPlayer = 0,
          PetMpRegenRequiredToPlayer = 0;
    // What it gives the character, and for how many seconds.
    float PetAdditionalHpToPlayer = 0, PetAdditionalMpToPlayer = 0;
    float PetAdditionalHpRegenToPlayer = 0, PetAdditionalHpRegenToPlayerDuration = 0;
    float PetAdditionalMpRegenToPlayer = 0, PetAdditionalMpRegenToPlayerDuration = 0;
    float PetAdditionalAttackDamageToPlayer = 0, PetAdditionalAttackDamageToPlayerDuration = 0;
    float PetAdditionalAttackSpeedToPlayer = 0, PetAdditionalAttackSpeedToPlayerDuration = 0;
    float PetAdditionalCritDamageToPlayer = 0, PetAdditionalCritDamageToPlayerDuration = 0;
    float PetAdditionalCritRateToPlayer = 0, PetAdditionalCritRateToPlayerDuration = 0;
    float PetAdditionalSkillBonusDamageToPlayer = 0, PetAdditionalSkillBonusDamageToPlayerDuration = 0;
    float PetAdditionalHitRateToPlayer = 0, PetAdditionalHitRateToPlayerDuration = 0;
    float PetAdditionalDefToPlayer = 0, PetAdditionalDefToPlayerDuration = 0;
    float PetAdditionalDodgeRateToPlayer = 0, PetAdditionalDodgeRateToPlayerDuration = 0;
    float PetAdditionalArmorPointsToPlayer = 0, PetAdditionalArmorPointsToPlayerDuration = 0;
    float PetAdditionalReturnDamageToPlayer = 0, PetAdditionalReturnDamageToPlayerDuration = 0;
    float PetAdditionalPoisonToPlayer = 0, PetAdditionalPoisonToPlayerDuration = 0;
    float PetAdditionalStunToPlayer = 0, PetAdditionalStunToPlayerDuration = 0;
    float PetAdditionalFreezeToPlayer = 0, PetAdditionalFreezeToPlayerDuration = 0;
    float PetAdditionalAbsorbDamageToPlayer = 0, PetAdditionalAbsorbDamageToPlayerDuration = 0;
    // The other companions.
    float PetAdditionalHpToCompanion = 0;
    float PetAdditionalDefToCompanion = 0, PetAdditionalDefToCompanionDuration = 0;
    float PetAdditionalCritRateToCompanion = 0, PetAdditionalCritRateToCompanionDuration = 0;
    float PetAdditionalCritDamageToCompanion = 0, PetAdditionalCritDamageToCompanionDuration = 0;
    float PetAdditionalMovementSpeedToCompanion = 0, PetAdditionalMovementSpeedToCompanionDuration = 0;
    float PetAdditionalAttackSpeedToCompanion = 0, PetAdditionalAttackSpeedToCompanionDuration = 0;
    float PetAdditionalAttackToCompanion = 0, PetAdditionalAttackToCompanionDuration = 0;
    float PetAdditionalReturnDamageToCompanion = 0, PetAdditionalReturnDamageToCompanionDuration = 0;
    // What it takes from monsters.
    float PetSubtractHpToEnemy = 0;
    float PetSubtractDefToEnemy = 0, PetSubtractDefToEnemyDuration = 0;
    float PetSubtractCritRateToEnemy = 0, PetSubtractCritRateToEnemyDuration = 0;
    float PetSubtractCritDamageToEnemy = 0, PetSubtractCritDamageToEnemyDuration = 0;
    float PetSubtractMovementSpeedToEnemy = 0, PetSubtractMovementSpeedToEnemyDuration = 0;
    float PetSubtractAttackSpeedToEnemy = 0, PetSubtractAttackSpeedToEnemyDuration = 0;
    float PetSubtractAttackToEnemy = 0, PetSubtractAttackToEnemyDuration = 0;

    // --- How it moves

    float petMovementSpeed = 0, petMovementSpeedTimeScale = 0, petAttackSpeedTimeScale = 0;
    float PetMovementSpeedLobby = 0, PetMovementSpeedTimescaleLobby = 0;
    float petAttack1Distance = 0, petAttack2Distance = 0, petSkillDistance = 0;
    float petMovementDistance = 0;  // how far off it notices a monster
    float petDistanceToPlayer = 0, petMinusMovementDistance = 0;

    void Init();               // no companion any more; what it wore, its runes and its buff stay
    PetItem DeepCopy() const;  // with accessories of its own
};
