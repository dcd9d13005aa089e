#include "game/core/formulas/GameStatsInfo.h"

#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"

using namespace GameInformation;

static void Apply(const char* json) { GameStatsInfo::UpdateStatsInfo(JSONNode::Parse(json)); }

TEST(GameStatsInfo, AStatObjectRenewsTheCharacter) {
    CurHp = 3;
    CurMp = 1;
    Apply(R"({"STR": 12, "AGI": 7.9, "ATKmin": "123456789.25", "ATK": 2e12, "DEF": "5", "DEF2": 6, "HP": "900",
              "HPRegeneration": 0.1, "MP": 40, "EXPBonus": 0.1, "GoldBonus": "0.25"})");
    EXPECT_EQ(Agility, 7);
    EXPECT_EQ(AttackMin, 123456789.25);
    EXPECT_EQ(HpRegen, .1);
    EXPECT_EQ(ExpBonus, double(.1f)) << "it comes in single precision";
    EXPECT_EQ(GoldDropBonus, .25);
    EXPECT_EQ(CurHp, 900);
    EXPECT_EQ(CurMp, 40);
}

TEST(GameStatsInfo, WhatComesBeforeADamagedValueCounts) {
    Apply(R"({"AGI": 1, "ATKmin": 5, "ATK": 6, "DEF": 7, "DEF2": 8, "HP": 100, "MP": 10, "HIT_RATE": 0.5})");
    CurHp = 50;
    CurMp = 5;
    auto before = SetLogWatcher([](bool, std::string_view) { return false; });
    Scenes::Load("Mine");
    Loop::Run(1);
    Apply(R"({"AGI": 2, "ATK": 60, "HP": 200, "HIT_RATE": 0.9})");
    SetLogWatcher(before);
    EXPECT_EQ(Agility, 2);
    EXPECT_EQ(AttackMin, 5);
    EXPECT_EQ(AttackMax, 6);
    EXPECT_EQ(hitRate, .5f);
    EXPECT_EQ(CurMp, 5) << "the mine's work has used it up";
    Loop::Reset();
}

TEST(GameStatsInfo, NewStatsHealNobodyInAFight) {
    auto stats = [](int hp, int mp) {
        Apply((R"({"ATKmin": 5, "ATK": 6, "DEF": 7, "DEF2": 8, "HP": )" + std::to_string(hp) + R"(, "MP": )" +
               std::to_string(mp) + "}")
                  .c_str());
    };
    stats(100, 10);
    InBattleArea = true;
    CurHp = 50;
    CurMp = 5;
    stats(200, 20);
    EXPECT_EQ(CurHp, 50);
    EXPECT_EQ(CurMp, 5);
    stats(40, 4);
    EXPECT_EQ(CurHp, 40);
    EXPECT_EQ(CurMp, 4);
    InBattleArea = false;
    stats(200, 20);
    EXPECT_EQ(CurHp, 200);
}

TEST(GameStatsInfo, GemstonesOfAnotherPlayerAddUp) {
    using Other = OtherPlayerGameStatsInfo;
    Other::otherPlayerHpBonus = 0;
    for (float value : {.05f, .05f, 0.f, -.05f}) Other::AddGemstoneBonus(15, value);
    EXPECT_FLOAT_EQ(Other::otherPlayerHpBonus, .1f);
    Other::Read(JSONNode::Parse(R"({"STR": 3, "ATKmin": "1.5"})"));  // stats before the first missing one are kept
    EXPECT_EQ(Other::otherPlayerAttackMin, 1.5);
    EXPECT_EQ(Other::otherPlayerMaxHp, 0);
}
