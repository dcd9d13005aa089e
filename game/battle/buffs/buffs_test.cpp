#include <gtest/gtest.h>

#include "engine/data/Json.h"
#include "game/battle/buffs/BuffManager.h"

TEST(Buffs, OneThatDoesSeveralThingsBringsTheServersValueForEach) {
    BuffManager buffs;
    buffs.SetData(JSONNode::Parse(R"({"BuffInfo": [{"id": 1, "buffDataId": 7}],
        "BuffDataInfo": [{"buffDataId": 7, "buffType": 301, "buffValue": 5},
                         {"buffDataId": 7, "buffType": 501, "buffValue": 5}]})"));
    buffs.Init(JSONNode::Parse(R"([{"buffDataId": 7, "buffType": 301, "buffValue": 20},
                                   {"buffDataId": 7, "buffType": 501, "buffValue": 30}])"));
    EXPECT_EQ(buffs.GetValueOfBuffType(BuffType::GOLDUP), 20);
    EXPECT_EQ(buffs.GetValueOfBuffType(BuffType::EXPUP), 30);
    EXPECT_EQ(buffs.Buffs().Count(), 1);
}
