#include <gtest/gtest.h>

#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/arena/OtherGameStatsInfo.h"

TEST(Arena, RatingsAreTiersOfThreeSteps) {
    struct {
        int rating;
        const char *icon, *step;
    } cases[] = {{-5, "icon_tier_BRONZE", "3"},     {1199, "icon_tier_BRONZE", "3"},   {1200, "icon_tier_BRONZE", "2"},
                 {1499, "icon_tier_BRONZE", "1"},   {1500, "icon_tier_SILVER", "3"},   {2500, "icon_tier_GOLD", "2"},
                 {4000, "icon_tier_PLATINUM", "1"}, {4499, "icon_tier_PLATINUM", "1"}, {4999, "icon_tier_DIAMOND", "3"},
                 {5500, "icon_tier_DIAMOND", "1"}};
    for (auto& [rating, icon, step] : cases) {
        EXPECT_EQ(ArenaHandler::GetTierText(rating, true), icon) << rating;
        EXPECT_EQ(ArenaHandler::GetTierNumber(rating), step) << rating;
    }
}

TEST(Arena, AnotherCharactersStatsComeFromItsThings) {
    OtherGameStatsInfo stats;
    stats.PlayerLevel = 10, stats.BaseStrength = 14, stats.BaseVitality = 20;
    stats.AdditionalBonuses("STR", 2.9f), stats.AdditionalBonuses("", 5), stats.AdditionalBonuses("HP", 0);
    stats.AccessoryBonuses(AccessoryItem::ItemOptions::DEF, 20, true);
    stats.AccessoryBonuses(AccessoryItem::ItemOptions::HP, 20, false);
    stats.AddGemstoneBonus(3, 9), stats.AddGemstoneBonus(10, .02f), stats.AddGemstoneBonus(10, -1);
    WeaponItem weapon;
    weapon.PvPMinAttackValue = 100, weapon.PvPMaxAttackValue = 200;
    ArmorItem shirt, none;
    shirt.defValue = 50;
    stats.UpdateStatsInfo(weapon, shirt, none, none, none);
    EXPECT_EQ(stats.Strength, 16);
    EXPECT_EQ(stats.AttackMin, 116);
    EXPECT_EQ(stats.AttackMax, 216);
    EXPECT_FLOAT_EQ(float(stats.ArmorPoints), 60);
    EXPECT_EQ(stats.Defense, 13);
    EXPECT_EQ(stats.HpBonus, 0);
    EXPECT_FLOAT_EQ(stats.Dodge, .02f);
    EXPECT_GT(stats.MaxHp, 0);
    stats.InitializeSkillData();
    EXPECT_EQ(stats.equippedSkillsSlotArray.Count(), 8);
    EXPECT_EQ(stats.petEquipSlotArray.Count(), 4);
}
