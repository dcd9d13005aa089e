// From a paid start to the reward, as the local server sees it.
#include "engine/data/Format.h"
#include "sandbox/World_test.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/LevelCurve.h"

using namespace sandbox;

struct Stage : WithAnn {
    int Start(int stage, const char* use = "0") {
        return Ask("UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina", "CharacterUseStamina",
                   {{"stage", std::to_string(stage)}, {"use", use}})["retCode"]
            .AsInt();
    }
    engine::JSONNode Loot(int stage) {
        return Ask("Generate_Items/DropSystem/renew_DropZone", "DropZone", {{"stage", std::to_string(stage + 1)}});
    }
    engine::JSONNode Clear(int stage, const char* stars = "3stars", const char* health = "90", const char* party = "") {
        return Ask("Achievement/Part2/renew_StageClear_Achievements", "StageClear",
                   {{"stagenum", std::to_string(stage + 1)},
                    {"stageStar", stars},
                    {"stageAvail", "900"},
                    {"clearTime", "50"},
                    {"CurrentHP", health},
                    {"partyCount", party},
                    {"maxHP", "100"}});
    }
};

TEST_F(Stage, WhatWasPaidForIsWonOnce) {
    Deal::forcedLuck = -1;
    EXPECT_EQ(Start(1), -10) << "still locked";
    EXPECT_EQ(Loot(0)["retCode"].AsInt(), -10) << "not paid for";
    EXPECT_EQ(Start(0), 1);
    EXPECT_EQ(Ann().stamina, 49);
    EXPECT_EQ(Clear(0)["retCode"].AsInt(), -10) << "the drops come first";
    EXPECT_EQ(Loot(3)["retCode"].AsInt(), -10) << "another stage was paid for";

    auto drops = Loot(0);
    EXPECT_EQ(drops["dropCounterDisplay"].AsInt(), 2) << "gold, and the first sword is sure";
    EXPECT_EQ(drops["StringClientDisplay"][0]["goldDropCounter"].AsInt(), 60);
    EXPECT_EQ(drops["StringClientDisplay"][1]["ItemName"].AsText(), "Training Sword");
    EXPECT_EQ(drops["WeaponOpenSlot"].AsInt(), 46);
    EXPECT_NEAR(Own().pieces.back().strength, 12.6, .1) << "better than what is worn";
    std::string once = Everything();
    EXPECT_EQ(Loot(0)["retCode"].AsInt(), -10) << "once";
    EXPECT_EQ(Everything(), once);

    auto clear = Clear(0);
    EXPECT_EQ(clear["Result_Gold"].AsInt(), 1000 + 60 + 85);
    EXPECT_EQ(clear["levelup"].AsInt(), 1);
    EXPECT_EQ(clear["Player_Level"].AsInt(), 2);
    EXPECT_EQ(clear["Player_Exp"].AsInt(), 0) << "within the level";
    EXPECT_EQ(clear["IsFirstClear"].AsInt(), 1);
    EXPECT_EQ(Ann().stage, 1) << "whatever the phone claims";
    EXPECT_EQ(Ann().stars, std::vector{3});
    once = Everything();
    EXPECT_EQ(Clear(0)["retCode"].AsInt(), -10);
    EXPECT_EQ(Everything(), once);

    Start(0);
    Loot(0);
    Clear(0, "1star");
    EXPECT_EQ(Ann().stars, std::vector{3}) << "a record stays";
    EXPECT_EQ(Ann().experience, 12);
}

TEST_F(Stage, WhoIsNeverLuckyMeetsTheFirstBossWithABetterSword) {
    Deal::forcedLuck = -1;
    for (int stage = 0; stage < 14; stage++) {
        Start(stage);
        Loot(stage);
        Clear(stage);
    }
    double best = 0;
    for (auto& piece : Own().pieces)
        if (Catalogue::Find(Catalogue::Pieces(), piece.kind)->place == 1) best = std::max(best, piece.strength);
    EXPECT_GT(best, 20) << "the first stage's has 12.6";
}

TEST_F(Stage, AReportThatComesLateStillCountsThoughTheNextStageHasBegun) {
    Deal::forcedLuck = -1;
    Start(0);
    Loot(0);
    Start(0);
    EXPECT_EQ(Clear(0, "1star")["retCode"].AsInt(), 1);
    EXPECT_EQ(Counters::Of(world.store, Ann())["perfect"], 0) << "90 of 100 are two stars, whatever the record is";
    EXPECT_EQ(Loot(0)["retCode"].AsInt(), 1);
}

TEST_F(Stage, WhoseReportHangsAsThePartyGoesOnHasWonAllTheSame) {
    Deal::forcedLuck = -1;
    With([](Character& ann, Belongings&) { ann.stage = 1; });
    auto goOn = [&](int stage) {
        return Ask("UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina_Party", "CharacterUseStaminaParty",
                   {{"stage", std::to_string(stage)}})["retCode"]
            .AsInt();
    };
    EXPECT_EQ(goOn(0), 1);
    EXPECT_EQ(goOn(1), 1);
    EXPECT_EQ(Loot(0)["retCode"].AsInt(), 1);
    EXPECT_EQ(Clear(0)["retCode"].AsInt(), 1);
    EXPECT_EQ(Loot(0)["retCode"].AsInt(), -10) << "once";
    EXPECT_EQ(Loot(1)["retCode"].AsInt(), 1);
    EXPECT_EQ(goOn(0), 1);  // before the clear of stage 1 is reported
    EXPECT_EQ(Loot(0)["retCode"].AsInt(), 1);
    for (int stage : {1, 0}) EXPECT_EQ(Clear(stage)["retCode"].AsInt(), 1);
    EXPECT_EQ(Clear(0)["retCode"].AsInt(), -10) << "once each";
}

TEST_F(Stage, WhoGainsMoreGoldIsToldAllOfIt) {
    Deal::forcedLuck = -1;
    constexpr int dina = 440;
    With([&](Character& ann, Belongings& own) {
        own.companions = {Belongings::New<OwnedCompanion>(world.store, dina, 1)};
        own.Dress(ann);
    });
    Start(0);
    EXPECT_EQ(Loot(0)["StringClientDisplay"][0]["goldDropCounter"].AsInt(), 90) << "half as much again";
    EXPECT_EQ(Clear(0)["Result_Gold"].AsInt(), 1000 + 90 + 85);
}

TEST_F(Stage, APartyGetsTheGoldThatItsGamesTell) {
    Deal::forcedLuck = -1;
    Start(0);
    Loot(0);
    EXPECT_EQ(Clear(0, "3stars", "100", "2")["Result_Gold"].AsInt(), 1000 + 63 + 262) << "the chest, and of 262.5";
}

TEST_F(Stage, AGameThatEndedBetweenDropsAndClearHasWonAllTheSame) {
    Deal::forcedLuck = -1;
    Start(0);
    Loot(0);
    for (int time = 0; time < 2; time++) {
        Ask("LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info", "Character_Basic_Info", {});
        EXPECT_EQ(Ann().stage, 1);
        EXPECT_EQ(Ann().stars, std::vector{0});
        EXPECT_EQ(Ann().gold, 1000 + 60) << "once, and nothing for the rank";
    }
    EXPECT_EQ(Clear(0)["retCode"].AsInt(), -10);
}

TEST_F(Stage, StardustMakesUpForStamina) {
    constexpr int stardust = 610, thirdMap = 30;
    With([](Character& ann, Belongings& own) {
        ann.stage = thirdMap;
        ann.stamina = 1;
        own.materials.clear();
    });
    std::string before = Everything();
    EXPECT_EQ(Start(thirdMap), -45);
    EXPECT_EQ(Start(thirdMap, "1"), -46);
    EXPECT_EQ(Everything(), before);
    With([&](Character&, Belongings& own) { Belongings::Add(world.store, own.materials, stardust, 10); });
    EXPECT_EQ(Start(thirdMap, "1"), 1);
    EXPECT_EQ(Ann().stamina, 0);
    EXPECT_EQ(Own().materials[0].count, 8);
}

TEST_F(Stage, ACompanionJoinsAtTheLevelThatIsTold) {
    constexpr int stage = 9, companion = 3;  // the first clear of this stage always brings a companion
    With([](Character& ann, Belongings&) {
        ann.stage = stage;
        ann.level = 5;
        ann.stars.assign(stage, 3);
    });
    Deal::forcedLuck = -1;
    Start(stage);
    auto found = Loot(stage)["StringClientDisplay"][2];
    EXPECT_EQ(found["DropTypeItem"].AsInt(), companion);
    EXPECT_EQ(found["ItemRequiredLevel"].AsInt(), 3);
    EXPECT_EQ(Own().companions.back().level, 3);
}

TEST_F(Stage, AFullBagKeepsTheRest) {
    With([&](Character&, Belongings& own) { own.Places(WeaponBag) = 1; });
    Deal::forcedLuck = 1;
    Start(0);
    auto drops = Loot(0);
    EXPECT_EQ(drops["retCode"].AsInt(), -38);
    constexpr int ofEvents = 8;
    EXPECT_EQ(drops["dropCounterDisplay"].AsInt(), 4 + ofEvents) << "gold, potion, material, companion";
    EXPECT_EQ(Own().companions.size(), 2u);
    EXPECT_EQ(Clear(0)["retCode"].AsInt(), 1);
}

TEST_F(Stage, TheLastStageOfAMapGivesWhatIsWeakest) {
    constexpr int boss = 4 * Progress::stagesPerMap + 14, trousers = 3;
    With([&](Character& ann, Belongings& own) {
        ann.stage = boss;
        ann.level = 12;
        for (auto& piece : own.pieces) piece.strength *= piece.kind == trousers ? 3 : 4;
    });
    Deal::forcedLuck = -1;
    Start(boss);
    Loot(boss);
    OwnedPiece piece = Own().pieces.back();
    EXPECT_EQ(Catalogue::Find(Catalogue::Pieces(), piece.kind)->name, "Miller Trousers");
    EXPECT_EQ(piece.upgrade, 2);
    Clear(boss);
    Start(boss);
    Loot(boss);
    Clear(boss);
    auto counters = Counters::Of(world.store, Ann());
    EXPECT_EQ(counters["maps"], 1) << "an achievement counts maps, not their bosses' falls";
    EXPECT_EQ(counters["today/maps"], 2);
}

// All fights and rewards are balanced for these strengths of monsters.
TEST_F(Stage, MonstersAreAsStrongAsPlanned) {
    struct {
        int stage, hp, boss, least, most, gold, experience;
        double level;
    } rows[] = {{0, 70, 0, 14, 15, 60, 12, 1},
                {14, 178, 1961, 32, 36, 236, 21, 4.16},
                {44, 442, 4862, 70, 82, 484, 40, 7.57},
                {149, 1955, 21506, 206, 244, 973, 164, 15.34},
                {2399, 998554, 12481928, 22067, 27138, 495613, 63626540, 85.92}};
    for (auto& row : rows) {
        auto told = Ask("MonsterSpawn/SpawnMonsterPerStage/renew_midSpawn_Monster", "monsterlist",
                        {{"stage", std::to_string(row.stage + 1)}});
        EXPECT_EQ(told["Monster_HP"][0].AsInt(), row.hp) << row.stage;
        if (row.boss) EXPECT_EQ(told["Monster_HP"][3].AsInt(), row.boss);
        EXPECT_EQ(told["Monster_AttackMIN"][0].AsInt(), row.least);
        EXPECT_EQ(told["Monster_AttackMAX"][0].AsInt(), row.most);
        EXPECT_NEAR(Progress::MonsterLevel(row.stage), row.level, .005);
        EXPECT_EQ(std::lround(LevelCurve::Gold(Progress::MonsterLevel(row.stage))), row.gold);
        EXPECT_EQ(Progress::ExperienceOf(row.stage), row.experience);
    }
}

TEST_F(Stage, MonstersBringTogetherWhatTheClearDoes) {
    for (int stage = 0; stage < Progress::stages; stage += stage < 60 ? 1 : 89) {
        auto told = Ask("MonsterSpawn/SpawnMonsterPerStage/renew_midSpawn_Monster", "monsterlist",
                        {{"stage", std::to_string(stage + 1)}});
        std::int64_t all = 0;
        for (auto& wave : engine::Split(told["Wave_Info"].AsText(), '+')) {
            auto counts = engine::Split(wave, ',');
            for (int kind = 0; kind < counts.Count(); kind++) {
                EXPECT_GT(told["Bonus_Exp"][kind].AsInt(), 0) << stage;
                all += std::stoll(counts[kind]) * told["Bonus_Exp"][kind].AsInt();
            }
        }
        EXPECT_EQ(all, Progress::ExperienceOf(stage)) << stage;
    }
}
