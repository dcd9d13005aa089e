// Works out the stats of another player's character, for a copy of it in the arena: from base values, equipment and
// bonuses. So far only tests use it.
#pragma once
#include "game/battle/skills/SkillsItem.h"
#include "game/core/records/AccessoryItem.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"

struct OtherGameStatsInfo {
    int CharacterPlayer = 0, PlayerLevel = 0;
    int BaseStrength = 0, BaseIntelligence = 0, BaseVitality = 0, BaseDexterity = 0;
    float BaseAgility = 0, BaseCriticalDamage = 0;

    int StrengthBonus = 0, IntelligenceBonus = 0, VitalityBonus = 0, DexterityBonus = 0;
    float AgilityBonus = 0, HpBonus = 0, MpBonus = 0, HpRegenBonus = 0, MpRegenBonus = 0;
    float DefenseBonus = 0, GuildDefenseBonus = 0, AccessoryDefenseBonus = 0, PlayerDefensePercentageBonus = 0;
    float AccessoryATK = 0, GuildATK = 0, AdditionalDamage = 0, SkillDamageBonus = 0, ReturnDamage = 0;
    float CriticalRateBonus = 0, CriticalDamageBonus = 0, HitRate = 0, Dodge = 0;
    float StunBonus = 0, FreezeBonus = 0, PoisonBonus = 0, GoldDropBonus = 0, ExpBonus = 0;
    float SkillAdditionalHP = 0, SkillAdditionalDefense = 0;

    // Worked out by `UpdateStatsInfo`:
    int Strength = 0, Intelligence = 0, Vitality = 0, Dexterity = 0;
    float Agility = 0, CriticalDamage = 0, CurMp = 0, MaxMp = 0;
    double CurHp = 0, MaxHp = 0, AttackMin = 0, AttackMax = 0, ArmorPoints = 0, Defense = 0;

    List<SkillsSlotData> allSkillsSlotArray, equippedSkillsSlotArray;
    List<PetEquipmentSlotData> petEquipSlotArray;
    // Makes eight skill slots, but keeps those that are already filled, and four empty companion slots.
    void InitializeSkillData();

    void AdditionalBonuses(std::string_view nameBonus, float valueBonus);  // adds a bonus; its name is "STR", "HP"...
    void ReductionBonuses(std::string_view nameBonus, float valueBonus);
    // `valueBonus` is in percent
    void AccessoryBonuses(AccessoryItem::ItemOptions options, float valueBonus, bool plus);
    void AddGemstoneBonus(int bonusTypeID, float bonusValue);
    void SubtractGemstoneBonus(int bonusTypeID, float bonusValue);
    void UpdateStatsInfo(const WeaponItem& weapon, const ArmorItem& shirt, const ArmorItem& pants,
                         const ArmorItem& gauntlet, const ArmorItem& shoes);
};
