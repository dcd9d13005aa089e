#include "game/modes/chaosgate/ChaosGate.h"

#include <gtest/gtest.h>

#include "game/modes/chaosgate/ChaosGateData.h"

TEST(ChaosGate, SeasonsAreNamedByTheWeekOfTheirMonth) {
    constexpr struct { int month, day, week; } cases[] = {{1, 14, 3}, {1, 28, 5}, {6, 24, 4}, {2, 1, 1}};
    for (auto [month, day, week] : cases)
        EXPECT_EQ(ChaosGateStartScreen::GetWeekOfMonth(DateTime::Of(2026, month, day)), week) << month << "/" << day;
}

TEST(ChaosGate, RewardsCanComeAsAText) {
    ChaosGateData run;
    run.InitInfoData("false@");
    EXPECT_TRUE(run.m_listRewards.empty() && !run.m_bLuluSpawn);
    run.InitInfoData("true@1,2@A,B@5,6");
    ASSERT_EQ(run.m_listRewards.Count(), 2);
    EXPECT_TRUE(run.m_bLuluSpawn);
    EXPECT_EQ(run.m_listRewards[1].nID, 2);
    EXPECT_EQ(run.m_listRewards[1].strName, "B");
    EXPECT_EQ(run.m_listRewards[1].nNum, 6);
}
