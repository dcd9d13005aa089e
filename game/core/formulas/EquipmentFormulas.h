// What a piece gains at the smith, and how likely an upgrade succeeds. This is shown before the player pays; the server
// decides what happens. Also what the gemstones in a piece add.
#pragma once
#include <cstdint>
#include <string_view>

struct ArmorItem;
struct EquipmentItem;
struct WeaponItem;

namespace GameFormulas {

double WeaponUpgradeAttackMin(double currentAtkMax);
double WeaponUpgradeAttackMax(double currentAtkMax);
double ArmorUpgradeDef(int upgradeLvl, double armorDef);
double WeaponAdvanceAttackMin(double advanceAtkMax);
double WeaponAdvanceAttackMax(double currentAtkMax);
double ArmorAdvanceDef(double currentDef);
// `typeName`: "AttackMin", "AttackMax", "Def", "Hp" or "Other". Returns 0 for other names, and for levels above 9.
float StrengthenStats(int upgradeLvl, float strengthenStatBase, std::string_view typeName);

int StarConversion(std::string_view starName);  // "TWOSTAR" gives 2, an unknown name 0
// How likely an upgrade succeeds with such a piece as material.
float EquipmentChanceUpgradePercentage(std::string_view upgradeStar, std::string_view materialStar);
float EquipmentChanceUpgradePercentage(const EquipmentItem& upgradeItem, const EquipmentItem& materialItem);

// What gemstones add to the given value; 0 stands for the piece's own value.
double armorPointsGemstoneBonus(const ArmorItem& armorItem, double armorPointsValue = 0);
double armorPointsGemstoneBonus2(const ArmorItem& armorItem, std::int64_t armorPointsValue = 0);
double WeaponGemstoneBonusAttack(const WeaponItem& weaponItem, double weaponValue = 0);
double ArenaSetAttack(const WeaponItem& weaponItem, bool AttackMin, int Strength, float AccessoryATK);

}  // namespace GameFormulas
