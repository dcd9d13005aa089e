// A new character who buys nothing can win the first map. This shows that stats, monsters, companions and rewards fit
// together.
#include "tools/Campaign.h"

#include "tests/World.h"

struct FirstMap : World {};

TEST_F(FirstMap, IsWonStageByStageByWhoBuysNothing) {
    Campaign campaign(servers);
    campaign.Begin();
    constexpr int boss = 14;
    for (int stage = 0; stage <= boss; stage++) {
        auto fought = campaign.Fight(stage);
        EXPECT_TRUE(fought.won) << "stage " << stage + 1 << " is too hard";
        EXPECT_LE(fought.falls, stage == boss ? 1 : 0) << "stage " << stage + 1;
        EXPECT_LT(fought.seconds, stage == boss ? 100 : 70) << "stage " << stage + 1 << " is too long";
        if (!fought.won) break;
    }
    EXPECT_GE(campaign.Character().level, 4);
}
