// What a companion brings into a fight besides its strength: how it moves, how far it reaches, and whom its skill helps
// or weakens. Both its record and the companion on the field have these fields.
#pragma once

struct PetSupport {
    int petPositionIndex = 1;       // 1, 2 in front of the player, 3, 4 behind
    bool premiumCompanion = false;  // its skill has a cut scene when the player fights alone
    float petSkillDamageMultiplier = 0;

    // --- How it moves

    float petMovementSpeed = 0, petMovementSpeedTimeScale = 0, petAttackSpeedTimeScale = 0;
    float petAttack1Distance = 0, petAttack2Distance = 0, petSkillDistance = 0;
    float petMovementDistance = 0;  // how far off it notices a monster
    float petDistanceToPlayer = 0, petMinusMovementDistance = 0;

    // --- Its skill

    bool skillBuffIncludeItself = false, skillBuffIncludeCompanion = false, skillBuffIncludePlayer = false;
    bool skillDebuff = false;                  // weakens monsters
    bool isBulletSkillFollowPosition = false;  // its effect moves along with the fighter it reaches
    bool isSkillAOEOnAndOff = false;           // it reaches a fighter again when he comes back into its area

    // Shares of the character's full health and mana. Below them the companion helps the character.
    float PetHpRequiredToPlayer = 0, PetHpRegenRequiredToPlayer = 0, PetMpRequiredToPlayer = 0,
          PetMpRegenRequiredToPlayer = 0;
    // What its help gives the character, and for how many seconds.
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
    // What it gives the other companions.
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
};
