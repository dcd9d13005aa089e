#include "sandbox/World_test.h"

using namespace sandbox;

// A lost answer is asked for again with the same number.
TEST_F(WithAnn, ARepeatedRequestHearsTheSameInPlainTextToo) {
    auto ask = [&](const char* request) {
        return world.game
            .Answer({"POST",
                     "Leaderboard/Version2/Character_PointsAndReward",
                     {{"uuid", account.uuid}, {"request", request}, {"idnum", "1"}, {"chargen", "0"}}})
            .body;
    };
    EXPECT_EQ(ask("a"), "0#0");
    With([](Character& ann, Belongings&) { ann.stars = {3, 3, 3, 3}; });
    EXPECT_EQ(ask("a"), "0#0");
    EXPECT_EQ(ask("b"), "12#1");
}
