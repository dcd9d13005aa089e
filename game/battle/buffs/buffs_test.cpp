#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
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

TEST(Buffs, ThatTheServerDoesNotKnowAreNotGiven) {
    constexpr int ofNewcomers = 600;
    constexpr bool updateCombatPower = false, sendStats = false;
    BuffManager buffs;
    buffs.AddBuff(ofNewcomers, updateCombatPower);
    EXPECT_TRUE(buffs.Buffs().empty());
    buffs.RemoveBuff(ofNewcomers, updateCombatPower, sendStats);
    EXPECT_TRUE(buffs.GetBuff(ofNewcomers).effects.empty());
}

TEST(Buffs, AreNotUsedUpWhileThePhoneSleeps) {
    constexpr int own = 1, feast = 2;
    BuffManager buffs;
    buffs.SetData(JSONNode::Parse(R"({"BuffInfo": [
        {"id": 1, "buffDataId": 1, "durationType": 1, "isServerCheck": 1, "persistence": 1},
        {"id": 2, "buffDataId": 2, "durationType": 1, "isServerCheck": 1}],
        "BuffDataInfo": [{"buffDataId": 1, "buffType": 301}, {"buffDataId": 2, "buffType": 301}]})"));
    buffs.AddBuffToBuffId(own, 3600, false);
    buffs.AddBuffToBuffId(feast, 600, false);
    Loop::Run(90);
    Time::scale = 0;
    Loop::Step(8 * 3600);
    Time::scale = 1;
    Loop::Run(90);
    EXPECT_TRUE(buffs.HasBuff(own));
    EXPECT_FALSE(buffs.HasBuff(feast)) << "it ended for all";
    buffs.End();
    Loop::Reset();  // also drops the requests that are on their way
}
