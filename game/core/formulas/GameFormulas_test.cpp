#include "game/core/formulas/GameFormulas.h"

#include <gtest/gtest.h>

#include "game/core/formulas/BigNumbers.h"
#include "game/core/state/Stats.h"

using namespace GameFormulas;

TEST(GameFormulas, StatsFollowFromLevelAndBaseValues) {
    struct {
        int level, vit, intel;
        float bonus;
        double hp;
        int mp;
    } cases[] = {{1, 10, 10, 0, 105, 37}, {30, 40, 25, 0, 1295, 804}, {30, 40, 25, .1f, 1425, 885}};
    for (auto& c : cases) {
        EXPECT_EQ(PlayerHP(c.level, c.vit, c.bonus), c.hp);
        EXPECT_EQ(PlayerMP(c.level, c.intel, c.bonus), c.mp);
    }
    EXPECT_EQ(PlayerBaseDefense(5), 2) << "halves go to the even neighbour";
    EXPECT_EQ(PlayerTotalDefense(100, 52), 11);
    GameInformation::ArmorHighestLevel = 20;
    EXPECT_FLOAT_EQ(PlayerDefPercentageHigherLevel(110, 59, 0), float(110. / 759 + .03))
        << "39 levels above: no loss yet";
    EXPECT_FLOAT_EQ(PlayerDefPercentageHigherLevel(110, 60, 0), float(110. / 770 + .03 - 1));
}

TEST(GameFormulas, AHitNeverHealsAndSkillsMultiply) {
    GameInformation::CriticalDamage = 1.5f;
    EXPECT_EQ(PlayerTotalDamage(100, 40, false), 60);
    EXPECT_EQ(PlayerTotalDamage(100, 40, true), 90);
    EXPECT_EQ(PlayerTotalDamage(10, 40, false), 1);
    EXPECT_EQ(TotalMonsterDamage(10, 10), 1);
    EXPECT_EQ(SkillDamage(100, 1.5f, 1), 250);
    EXPECT_EQ(SkillDamage(100, 1.5f, 2), 150);
    EXPECT_EQ(SkillDamage(100, 1.5f, 0), 0);
}

TEST(GameFormulas, WeakCompanionsMissStrongMonsters) {
    auto misses = [](int stars, int level) {
        int count = 0;
        for (int i = 0; i < 1000; i++) count += MissChanceDamagePetToMonster(stars, level);
        return count;
    };
    EXPECT_GT(misses(1, 73), 880);
    EXPECT_GT(misses(1, 0), 880) << "no level counts as the highest band";
    EXPECT_NEAR(misses(3, 63), 340, 100);
    EXPECT_EQ(misses(6, 80), 0);
    EXPECT_EQ(misses(1, 5), 0);
}

TEST(BigNumbers, FitTheirLabels) {
    struct {
        double value;
        const char *plain, *red, *detail;
    } cases[] = {{0, "0", "0", "0"},
                 {999999, "999999", "999999", "999,999"},
                 {1234567, "1234K", "1234K", "1,235K"},
                 {999999999, "999999K", "999999K", "1,000,000K"},
                 {1e9, "1000M", "1000M", "1,000M"},
                 {2.5e15, "2500T", "2500<color=RED>T</color>", "2,500T"},
                 {1e18, "1000AA", "1000<color=RED>AA</color>", "1,000AA"},
                 {5e84, "5000BA", "5000<color=RED>BA</color>", "5000BA"},
                 {5e90, "5000BC", "5000000000<color=RED>BA</color>", "5000BC"}};
    for (auto& c : cases) {
        EXPECT_EQ(DamageViewTypeNotColor(c.value), c.plain);
        EXPECT_EQ(DamageViewType(c.value), c.red);
        EXPECT_EQ(DetailWindowDamageViewType(c.value, false, true), c.detail);
    }
    EXPECT_EQ(DamageViewTypeTwo(1234567), "1234<color=YELLOW>K</color>");
}
