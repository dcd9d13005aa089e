#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/skeleton/Figures.h"
#include "engine/template/Templates.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Exchange.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/Pool.h"
#include "game/battle/rules/Ready.h"
#include "game/battle/rules/StageTime.h"
#include "game/battle/rules/StatModifiers.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Speed.h"

using namespace GameInformation;

namespace {
struct Driver : Component {};
FIELDS(Driver, Component)
}  // namespace

struct BattleRules : testing::Test {
    void TearDown() override {
        Loop::Reset();
        forestType = ForestType::NONE;
        PartyLink::partyState = PartyState::NONE;
    }
};

TEST_F(BattleRules, AWayToFightIsChosenByTheStage) {
    EXPECT_EQ(Mode::Now().type, ForestType::FOREST) << "nothing is chosen: the ordinary stage";
    forestType = ForestType::TEMPLE;
    EXPECT_TRUE(Mode::Now().walksOnTwoAxes);
    Mode::Add({.scene = "Orchard", .heightTolerance = 3});
    SceneName = "Orchard";
    EXPECT_EQ(Mode::Now().heightTolerance, 3) << "a scene with a way of its own comes first";
    SceneName = "Forest";
    forestType = ForestType::END;
    EXPECT_THROW(Mode::Now(), std::exception) << "nobody has added it";
    SceneName.clear();
}

TEST_F(BattleRules, WhatSlowsAStageMultipliesTheChosenSpeed) {
    constexpr float chosen = 1.7f;
    PartyLink::partyState = PartyState::MEMBER;
    SetTimeScaleRate(chosen);  // as the party's leader has set it
    StageTime::Slow(StageTime::LastKill, .25f);
    StageTime::Slow(StageTime::Pause, 0);
    EXPECT_EQ(Time::scale, 0);
    StageTime::Slow(StageTime::Pause, 1);  // the slow motion of the last kill goes on
    StageTime::Refresh();
    EXPECT_EQ(Time::scale, chosen * .25f);
    StageTime::Leave();
    EXPECT_EQ(Time::scale, 1);
    StageTime::Refresh();  // the next stage begins at full speed
    EXPECT_EQ(Time::scale, chosen);
}

TEST_F(BattleRules, CriticalIsAShareOfTenThousandDraws) {
    struct {
        double rate, draw;
        bool critical;
    } cases[] = {{0, 0, true}, {0, 1, false}, {.07, 700, true}, {.07, 701, false}, {1, 9999, true}, {-.1, 0, false}};
    for (auto& c : cases) {
        Chance::Next({c.draw});
        EXPECT_EQ(Chance::Critical(c.rate), c.critical) << c.rate << " " << c.draw;
    }
    Chance::Next({.3, 4});
    EXPECT_EQ(Chance::RandomFloat(), .3f);
    EXPECT_EQ(Chance::RandomInt(1, 9), 4);
    for (int i = 0; i < 100; i++) {
        int drawn = Chance::RandomInt(2, 4);
        EXPECT_TRUE(drawn >= 2 && drawn <= 4);
    }
}

TEST_F(BattleRules, TheFieldIsLookedOverOnceAStep) {
    static int looks, hp;
    looks = 0;
    hp = 5;
    auto before = BattleField::addCombatants[Combatant::Character];
    static Ref<Node> hero;
    hero = Node::Create("Hero");
    BattleField::addCombatants[Combatant::Character] = [](std::vector<Combatant>& all) {
        looks++;
        all.push_back({.kind = Combatant::Character, .root = hero, .hp = double(hp), .side = 2});
    };
    EXPECT_TRUE(BattleField::SomePlayerAlive());
    hp = 0;
    EXPECT_EQ(BattleField::Of(Combatant::Character).size(), 1u);
    EXPECT_EQ(BattleField::OpponentsOf(1).size(), 1u);
    EXPECT_EQ(BattleField::OpponentsOf(2).size(), 0u) << "nobody strikes his own side";
    EXPECT_EQ(looks, 1);
    Loop::Step(.02);
    EXPECT_FALSE(BattleField::SomePlayerAlive());
    EXPECT_EQ(looks, 2);
    BattleField::addCombatants[Combatant::Character] = before;
}

TEST_F(BattleRules, WhatIsOffIsUsedAgain) {
    Templates::Read("object AnyBulletTest scale=2\nobject \"Red BulletTest\" scale=3", "pool.ui");
    Ref<Node> bullet = Pool::Take("Archer BulletTest", 2), monster = Node::Create("Monster");
    EXPECT_EQ(bullet->name, "Archer BulletTest(Clone)");
    EXPECT_FALSE(bullet->Active());
    EXPECT_EQ(CopyTemplate("Red BulletTest")->LocalScale().x, 3);
    EXPECT_FALSE(CopyTemplate("Nothing of the kind"));
    bullet->SetActive(true);
    bullet->SetParent(monster);
    bullet->SetLocalScale({9, 9, 9});
    Ref<Node> second = Pool::Take("Archer BulletTest", 2);
    EXPECT_NE(second, bullet);
    second->SetActive(true);
    EXPECT_FALSE(Pool::Take("Archer BulletTest", 2));
    monster->SetActive(false);  // the bullet is its child, so it is free again
    EXPECT_EQ(Pool::Take("Archer BulletTest", 2), bullet);
    EXPECT_FALSE(bullet->Parent());
    EXPECT_EQ(bullet->LocalScale().x, 2);
    bullet->Destroy();
    EXPECT_TRUE(Pool::Take("Archer BulletTest", 2));
}

TEST_F(BattleRules, AStageIsMadeReadyBehindItsLoadingScreen) {
    Templates::Read("object SparkTest", "ready.ui");
    Ready ready;
    ready.Object("NoSuchThing");  // logs an error, and the rest is still made
    ready.Object("SparkTest", 2);
    float shown = 0;
    auto watcher = SetLogWatcher([](bool, std::string_view) { return false; });
    Node::Create("Driver")->Add<Driver>()->StartTask(ready.Run([&](float part) { shown = part; }));
    Loop::RunUntil([&] { return shown == 1; }, 5);
    SetLogWatcher(watcher);
    EXPECT_EQ(shown, 1);
    int made = 0;
    for (auto& root : Scenes::Roots()) made += root->name == "SparkTest(Clone)";
    EXPECT_EQ(made, 2);
}

TEST_F(BattleRules, MotionsTakeTheirTime) {
    auto hero = Figures::Make("CharacterSwordsmanMale"), monster = Figures::Make("Wolf");
    struct {
        std::shared_ptr<SkeletonData> figure;
        const char* motion;
        float seconds;
    } cases[] = {{hero, "[Attack] Basic Combo 2", 1.4f},
                 {hero, "[Battle] Hit 3 Recover", 1.2f},
                 {hero, "[Skill] Charge Air", .9f},
                 {monster, "Hit3", 2.9f}};
    for (auto& c : cases) {
        const Animation* motion = c.figure->FindAnimation(c.motion);
        ASSERT_TRUE(motion) << c.motion;
        EXPECT_EQ(motion->length, c.seconds) << c.motion;
        EXPECT_NEAR(motion->keys.back().time, c.seconds, .001f) << c.motion;  // the movement fills the whole length
    }
}

TEST_F(BattleRules, WhatCompanionsLendIsGivenBackExactly) {
    struct Hero {
        double attack = 10;
        void ApplyStatModifier(int kind, double sum) { attack = 10 + (kind == 1 ? sum : 0); }
    } hero;
    StatModifiers<Hero, 2> loans;
    loans.Give(hero, 1, 0, .1, 8);
    loans.Give(hero, 1, 3, .2, 4);
    loans.Give(hero, 1, 0, .3, 8);  // replaces the first change of .1
    EXPECT_DOUBLE_EQ(hero.attack, 10.5);
    loans.Run(hero, 5);
    EXPECT_DOUBLE_EQ(hero.attack, 10.3);
    loans.Run(hero, 5);
    EXPECT_EQ(hero.attack, 10);
    loans.Give(hero, 1, 2, 7, 0);  // 0 seconds: without a time limit
    loans.End(hero);
    EXPECT_EQ(hero.attack, 10);
}

TEST_F(BattleRules, AfterAnInterruptedLineAFriendRunsToHisPlaceAndDoesNotLeap) {
    Way way;
    Vec3 at;
    float widest = 0;
    auto walkTo = [&](float x) {
        way.To({x, 0, 0});
        for (int step = 0; step < 60; step++) {
            Vec3 next = way.Next(at);
            widest = std::max(widest, next.x - at.x);
            at = next;
        }
    };
    walkTo(0);
    walkTo(1);
    Loop::Run(60 * 3);
    widest = 0;
    walkTo(11);
    EXPECT_NEAR(at.x, 11, .01f);
    EXPECT_LT(widest, .25f);
}
