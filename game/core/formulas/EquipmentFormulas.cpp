#include "game/core/formulas/EquipmentFormulas.h"

#include <cmath>

#include "game/core/records/ItemRecords.h"

namespace GameFormulas {

double WeaponUpgradeAttackMin(double currentAtkMax) { return currentAtkMax * .8; }
double WeaponUpgradeAttackMax(double currentAtkMax) { return currentAtkMax * 1.2; }
double WeaponAdvanceAttackMin(double advanceAtkMax) { return Round(advanceAtkMax * double(.8f)); }
double WeaponAdvanceAttackMax(double currentAtkMax) { return Round(currentAtkMax * 1.5); }
double ArmorAdvanceDef(double currentDef) { return std::ceil(currentDef * 1.5); }

double ArmorUpgradeDef(int level, double armorDef) {
    constexpr double factors[] = {1.1, 1.06, 1.06, 1.07, 1.07, 1.08};
    return Round(armorDef * (level >= 0 && level < int(std::size(factors)) ? factors[level] : 1.1));
}

float StrengthenStats(int level, float base, std::string_view type) {
    if (level < 0 || level > 9) return 0;
    if (type == "AttackMin" || type == "AttackMax" || type == "Def") return (level == 0 ? 1.08f : 1.1f) * base;
    return type == "Hp" || type == "Other" ? 1.02f * base : 0;
}

// --- How likely an upgrade is

int StarConversion(std::string_view starName) {
    auto& names = ItemString::starGrade;
    auto found = std::find(std::begin(names), std::end(names), starName);
    return found == std::end(names) ? 0 : int(found - std::begin(names));
}

// By how many grades the material is below the piece, as the index into a table of N chances.
template <std::size_t N>
static std::size_t GradeGap(const float (&)[N], int upgrade, int material) {
    return std::size_t(std::clamp(upgrade - material, 0, int(N) - 1));
}

float EquipmentChanceUpgradePercentage(std::string_view upgradeStar, std::string_view materialStar) {
    constexpr float chances[] = {1, .5f, .25f, .15f, .1f, .05f, .01f};
    return chances[GradeGap(chances, StarConversion(upgradeStar), StarConversion(materialStar))];
}

float EquipmentChanceUpgradePercentage(const EquipmentItem& upgrade, const EquipmentItem& material) {
    constexpr float chances[] = {1, .5f, .25f, .15f, .1f, .05f};
    // The chance that is lost for each five levels that the material is below the piece.
    constexpr float losses[] = {.1f, .05f, .03f, .01f, .01f, .01f};
    std::size_t gap = GradeGap(chances, int(upgrade.itemGrade), int(material.itemGrade));
    int steps = std::clamp((upgrade.itemLevel - material.itemLevel) / 5, 0, 3);
    return chances[gap] - losses[gap] * float(steps);
}

// --- Gemstones

enum Attribute { Attack = 1, ArmorPoints = 9 };

static float GemstoneStat(const EquipmentItem& item, Attribute wanted) {  // only the first gemstone of that kind counts
    for (auto& socket : item.sockets)
        if (socket.gemstoneAttrbID == wanted) return socket.gemstoneAttrbStat;
    return 0;
}

double armorPointsGemstoneBonus(const ArmorItem& armor, double value) {
    return std::ceil((value == 0 ? armor.defValue : value) * double(GemstoneStat(armor, ArmorPoints)));
}
double armorPointsGemstoneBonus2(const ArmorItem& armor, std::int64_t value) {
    if (value == 0) return armorPointsGemstoneBonus(armor);
    return ToInt(double(std::ceil(GemstoneStat(armor, ArmorPoints) * float(value))));
}
double WeaponGemstoneBonusAttack(const WeaponItem& weapon, double value) {
    if (value == 0) value = weapon.attackMinValue + weapon.attackMaxValue;
    return value * .5 * double(GemstoneStat(weapon, Attack));
}
double ArenaSetAttack(const WeaponItem& weapon, bool lowest, int strength, float accessoryAttack) {
    double attack = lowest ? weapon.PvPMinAttackValue : weapon.PvPMaxAttackValue;
    float bonus = (GemstoneStat(weapon, Attack) + accessoryAttack) * .5f;
    return attack + strength + attack * double(bonus);
}

}  // namespace GameFormulas
