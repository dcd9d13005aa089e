#include "game/core/formulas/EquipmentFormulas.h"

#include <gtest/gtest.h>

#include "game/core/records/ItemRecords.h"

using namespace GameFormulas;

TEST(EquipmentFormulas, PreviewsFollowTheSmithsTables) {
    struct {
        int level;
        double defense, next;
    } upgrades[] = {{1, 100, 106}, {3, 100, 107},  {5, 100, 108}, {6, 100, 110},
                    {0, 100, 110}, {-1, 100, 110}, {1, 25, 26}};
    for (auto& c : upgrades) EXPECT_EQ(ArmorUpgradeDef(c.level, c.defense), c.next) << c.level;
    EXPECT_EQ(WeaponAdvanceAttackMax(101), 152);
    EXPECT_EQ(WeaponAdvanceAttackMin(101), 81);
    EXPECT_EQ(ArmorAdvanceDef(101), 152);
    EXPECT_EQ(ArmorAdvanceDef(100), 150);

    struct {
        int level;
        const char* type;
        float value;
    } strengthened[] = {{0, "AttackMin", 1.08f * 100},
                        {3, "AttackMin", 110},
                        {9, "Hp", 102},
                        {3, "Speed", 0},
                        {10, "Def", 0},
                        {-1, "Def", 0}};
    for (auto& c : strengthened) EXPECT_FLOAT_EQ(StrengthenStats(c.level, 100, c.type), c.value) << c.type << c.level;
}

TEST(EquipmentFormulas, WorseMaterialSucceedsLessOften) {
    struct {
        const char *upgrade, *material;
        float chance;
    } stars[] = {{"FIVESTAR", "THREESTAR", .25f},
                 {"FIVESTAR", "SIXSTAR", 1},
                 {"TWOSTAR", "unknown", .25f},
                 {"SEVENSTAR", "NONE", .01f}};
    for (auto& c : stars) EXPECT_EQ(EquipmentChanceUpgradePercentage(c.upgrade, c.material), c.chance) << c.material;

    struct {
        int grades, levels;
        float chance;
    } gaps[] = {{0, 0, 1}, {1, 12, .5f - .05f * 2}, {0, -5, 1}, {0, -4, 1}, {0, 30, .7f}, {-2, 5, .9f}, {7, 0, .05f}};
    for (auto& c : gaps) {
        EquipmentItem upgrade, material;
        upgrade.itemGrade = ItemGrade(std::max(c.grades, 0));
        material.itemGrade = ItemGrade(std::max(-c.grades, 0));
        upgrade.itemLevel = 50 + c.levels;
        material.itemLevel = 50;
        EXPECT_FLOAT_EQ(EquipmentChanceUpgradePercentage(upgrade, material), c.chance) << c.grades << "/" << c.levels;
    }
}

TEST(EquipmentFormulas, TheFirstFittingGemstoneCounts) {
    ArmorItem armor;
    armor.defValue = 50;
    EXPECT_EQ(armorPointsGemstoneBonus(armor), 0);
    armor.sockets[1] = {.gemstoneAttrbID = 9, .gemstoneAttrbStat = .25f};
    armor.sockets[4] = {.gemstoneAttrbID = 9, .gemstoneAttrbStat = 3};
    EXPECT_EQ(armorPointsGemstoneBonus(armor), 13);
    EXPECT_EQ(armorPointsGemstoneBonus(armor, 10), 3);
    EXPECT_EQ(armorPointsGemstoneBonus2(armor, 10), 3);

    WeaponItem weapon;
    weapon.attackMinValue = 30;
    weapon.attackMaxValue = 50;
    weapon.PvPMinAttackValue = 100;
    weapon.PvPMaxAttackValue = 200;
    weapon.sockets[0] = {.gemstoneAttrbID = 1, .gemstoneAttrbStat = .5f};
    EXPECT_EQ(WeaponGemstoneBonusAttack(weapon), 20);
    EXPECT_EQ(WeaponGemstoneBonusAttack(weapon, 40), 10);
    EXPECT_EQ(ArenaSetAttack(weapon, true, 7, .5f), 157);
    EXPECT_EQ(ArenaSetAttack(weapon, false, 7, 0), 257);
}
