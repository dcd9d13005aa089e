#include "game/items/companions/PetItem.h"

using enum AccessoryItem::ItemOptions;

// Two percentages that apply one after the other, as one percentage.
static float Together(float first, float second) { return ((1 + first * .01f) * (1 + second * .01f) - 1) * 100; }

static void AddOptions(double& sum, const AccessoryItem& worn, AccessoryItem::ItemOptions kind) {
    if (worn.MainOption.OptionKinds == kind) sum += worn.MainOption.Value;
    for (auto& option : worn.SubOptions)
        if (option.OptionKinds == kind) sum += option.Value;
    for (auto& imprint : worn.UnlimitedOptions)
        if (imprint.isOpen && imprint.OptionKinds == kind) sum += imprint.Value;
}

// The sum of what accessories, raised stats and runes bring.
double PetItem::GetOptionValue(AccessoryItem::ItemOptions kind) const {
    double sum = 0;
    for (auto* worn : {&AmuletData, &Ring1Data, &Ring2Data})
        if (*worn) AddOptions(sum, **worn, kind);
    switch (kind) {
        case ATK:
            return sum + petBonusAttack + Together(petRuneAttack1, petRuneAttack2);
        case DEF:
            return sum + petBonusDefense + Together(petRuneDefense1, petRuneDefense2);
        case HP:
            return sum + Together(petRuneHP1, petRuneHP2);
        case Critical:
            return sum + petBonusCriticalRate;
        case CriticalATK:
            return sum + petBonusCriticalDamage;
        default:
            return sum;
    }
}

static double RaisedByPercent(double value, double percent) { return value + percent * (value * double(.01f)); }

double PetItem::MaxHP() const { return RaisedByPercent(petMaxHP, GetOptionValue(HP)); }
double PetItem::AttackMax() const { return RaisedByPercent(petAttackMax, GetOptionValue(ATK)); }
double PetItem::AttackMin() const { return RaisedByPercent(petAttackMin, GetOptionValue(ATK)); }
bool PetItem::HasRaisedStats() const {
    return petBonusAttack != 0 || petBonusDefense != 0 || petBonusCriticalDamage != 0 || petBonusCriticalRate != 0;
}
bool PetItem::HasRunes() const { return petRuneAttack1 != 0 || petRuneDefense1 != 0 || petRuneHP1 != 0; }
double PetItem::Defense() const { return RaisedByPercent(petDefense, GetOptionValue(DEF)); }
float PetItem::CritRate() const { return petCritRate + float(GetOptionValue(Critical)); }
double PetItem::CritDamage() const { return GetOptionValue(CriticalATK) + petCritDamageUpgradeMultiplier; }
float PetItem::HitRate() const { return float(GetOptionValue(AccessoryItem::ItemOptions::HitRate)); }
double PetItem::SkillDamage() const { return GetOptionValue(SkillATK); }
float PetItem::Dodge() const { return float(GetOptionValue(AccessoryItem::ItemOptions::Dodge)); }
float PetItem::ReturnDamage() const { return float(GetOptionValue(DamageReflex)); }

void PetItem::Init() {
    PetItem empty;
    empty.petSlotState = SlotState::EMPTY;
    empty.petEquipStatusPVE = empty.petEquipStatusPVP = ItemStatus::EMPTY;
    empty.slotIndex = 0;
    // All that follows stays as it is.
    empty.equipmentId = equipmentId;
    empty.slotState = slotState;
    empty.slotSelected = slotSelected;
    empty.petBuff = petBuff;
    empty.petBuffOptionType = petBuffOptionType;
    empty.petBuffOptionValue = petBuffOptionValue;
    empty.petRuneAttack1 = petRuneAttack1;
    empty.petRuneAttack2 = petRuneAttack2;
    empty.petRuneDefense1 = petRuneDefense1;
    empty.petRuneDefense2 = petRuneDefense2;
    empty.petRuneHP1 = petRuneHP1;
    empty.petRuneHP2 = petRuneHP2;
    empty.AmuletData = AmuletData;
    empty.Ring1Data = Ring1Data;
    empty.Ring2Data = Ring2Data;
    *this = std::move(empty);
}

PetItem PetItem::DeepCopy() const {
    PetItem copy = *this;
    for (auto* worn : copy.Accessories())
        if (*worn) *worn = worn->Clone();
    return copy;
}
