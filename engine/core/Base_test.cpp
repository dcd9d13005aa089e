#include "engine/core/Base.h"

#include <gtest/gtest.h>

#include "engine/core/Math.h"

using namespace engine;

TEST(Containers, RefuseWhatIsNotThere) {
    List<int> list{1, 2, 3};
    EXPECT_THROW(list[3], Failure);
    EXPECT_THROW(list[-1], Failure);
    Dict<std::string, int> dict{{"b", 1}, {"a", 2}, {"c", 3}};
    EXPECT_THROW(dict["x"], Failure);
    EXPECT_THROW(dict.Add("a", 5), Failure);
    EXPECT_TRUE(dict.Remove("b"));
    std::string order;
    for (auto& [key, value] : dict) order += key + std::to_string(dict[key]);
    EXPECT_EQ(order, "a2c3");
}

TEST(Numbers, BecomeWholeInOneDefinedWay) {
    EXPECT_EQ(ToInt(-1.9), -1);
    EXPECT_EQ(ToInt(1e20), 2147483647);
    EXPECT_EQ(ToInt(0.0 / 0.0), 0);
    EXPECT_EQ(RoundToInt(2.5), 2);
    EXPECT_EQ(RoundToInt(3.5), 4);
    EXPECT_EQ(Round(0.125, 2), 0.12);
}
