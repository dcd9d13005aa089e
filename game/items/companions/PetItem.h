// A companion: who it is, how strong, what its skill does, and what it wears.
#pragma once
#include "game/core/records/AccessoryItem.h"
#include "game/items/companions/PetSupport.h"

struct PetItem : ParentInventorySlotData, PetSupport {
    enum class SlotState { EMPTY, FULL, LOCKED, SIZE };
    enum class PetGrade { EMPTY, ONESTAR, TWOSTAR, THREESTAR, FOURSTAR, FIVESTAR, SIXSTAR, SEVENSTAR, SIZE };

    PetItem() { slotIndex = -1; }  // a new record stands for an empty place

    SlotState petSlotState = SlotState::LOCKED;
    std::string petName;  // the kind's name: a key for texts, its picture and its figure
    std::string petType;  // "Fighter", "Tanker", "Assassin", "Archer", "Mage", "SupportBuff", "SupportDeBuff"
    int petPrice = 0;
    PetGrade petGrade = PetGrade::EMPTY;
    int petLevel = 0, petStrengthenLevel = 0, petMaxStrengthenLevel = 0, petLoyalty = 0;
    float pveCurrentEXP = 0, pveRequiredEXP = 0;
    float strengthenCurrentEXP = 0, strengthenRequiredEXP = 0, strengthenEXPGiven = 0;
    ItemStatus petEquipStatusPVE = ItemStatus::UNEQUIPPED, petEquipStatusPVP = ItemStatus::UNEQUIPPED;

    // These values leave out accessories, raised stats and runes. The functions below add them.
    double petMaxHP = 0, petCurHP = 0, petDefense = 0, petAttackMin = 0, petAttackMax = 0, petPVPAttackMin = 0,
           petPVPAttackMax = 0;
    float petAttackSpeed = 0, petCritRate = 0, petCritDamageMultiplier = 0;
    double petNextMaxHP = 0, petNextDefense = 0, petNextAttackMin = 0, petNextAttackMax = 0;
    float petNextAttackSpeed = 0, petNextCritRate = 0, petNextCritDamageMultiplier = 0;
    float petAttackMultiplier = 0, petHPMultiplier = 0, petDefMultiplier = 0, petAttackSpeedMultiplier = 0,
          petCritRateMultiplier = 0, petCritDamageUpgradeMultiplier = 0;

    // In percent. The first four come from stats that were raised with snacks, the others from runes.
    float petBonusAttack = 0, petBonusDefense = 0, petBonusCriticalDamage = 0, petBonusCriticalRate = 0;
    float petRuneAttack1 = 0, petRuneAttack2 = 0, petRuneDefense1 = 0, petRuneDefense2 = 0, petRuneHP1 = 0,
          petRuneHP2 = 0;
    Shared<AccessoryItem> AmuletData, Ring1Data, Ring2Data;
    std::array<Shared<AccessoryItem>*, 3> Accessories() { return {&AmuletData, &Ring1Data, &Ring2Data}; }

    bool HasRaisedStats() const;
    bool HasRunes() const;
    double GetOptionValue(AccessoryItem::ItemOptions kind) const;  // accessories, raised stats and runes together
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
    float petSkillTime = 0;
    int petBuff = 0;  // the buff that the character has while this companion is in the team
    int petBuffOptionType = 0;
    float petBuffOptionValue = 0;
    float PetMovementSpeedLobby = 0, PetMovementSpeedTimescaleLobby = 0;

    void Init();               // empties the record, except for accessories, runes and the buff
    PetItem DeepCopy() const;  // copies the accessories, too
};
