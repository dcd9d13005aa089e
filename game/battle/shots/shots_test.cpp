// Shots on bare ground, at a companion that stands still.
#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/world/Shape.h"
#include "game/Start.h"
#include "game/battle/companions/PetRecord.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/effects/DrawnApart.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/shots/EnemyBullet.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/tables/Dungeons.h"
#include "tests/Monsters.h"

struct ShotsTest : testing::Test {
    Ref<EnemyControlEvent> monster;
    Ref<Pet_Info> companion;

    void SetUp() override {
        GameStart::Prepare();
        Ref<Node> root = MakeMonster("Genie", {.health = 100, .attackMin = 10, .attackMax = 10});
        root->SetPosition({10, -2.7f});
        monster = root->Child(0)->Get<EnemyControlEvent>();
        monster->OnFirstFrame();
        monster->SetEnabled(false);  // it only shoots when told
        PetItem pet;
        pet.petName = "Pond Sprite";
        pet.petType = "Mage";
        pet.petMaxHP = 100;
        companion = Here::Make("Pond SpriteForest", PetRecord::Of(pet, 0, {14, -2.7f}))->Get<Pet_Info>();
        auto body = companion->node->Get<Shape>();
        body->centre = {0, 2};
        body->height = 4;
    }
    void TearDown() override {
        Loop::Reset();
        Templates::Clear();
    }
    static int Flying() {
        int count = 0;
        for (auto& shot : Node::FindComponents<EnemyBullet>()) count += shot->node->Active();
        return count;
    }
};

TEST_F(ShotsTest, AShotHurtsOnceOnItsWayAndIsFreeAgain) {
    for (bool right : {true, false}) {
        monster->enemy->flipX = right;
        companion->tempPetHp = 100;
        for (int shot = 0; shot < 3; shot++) {
            monster->InstantiateBullet("Attack1", 0, companion->node);
            Loop::Step();
            EXPECT_EQ(Flying(), 1);
            EXPECT_TRUE(Loop::RunUntil([] { return !Flying(); }, 3));
            Loop::Run(30);  // hits within half a second count as one
        }
        EXPECT_EQ(companion->tempPetHp, right ? 70 : 100);  // shots fly where the monster looks
    }
    EXPECT_EQ(Node::FindComponents<EnemyBullet>(true).Count(), 1);
}

TEST_F(ShotsTest, AShotIsDrawnFromItsShootersPictureToItsTargets) {
    for (Ref<Node> fighter : {monster->Root(), Ref<Node>(companion->node)})
        fighter->Get<DrawnApart>()->SetEnabled(false);
    monster->Root()->drawnAside = {-2, 0};
    companion->node->drawnAside = {3, 1};
    monster->enemy->flipX = true;
    monster->InstantiateBullet("Attack1", 0, companion->node);
    Ref<Node> shot = Node::FindComponent<EnemyBullet>()->node;
    EXPECT_EQ(shot->drawnAside, Vec2(-2, 0));
    EXPECT_TRUE(Loop::RunUntil([] { return !Flying(); }, 3));
    EXPECT_EQ(companion->tempPetHp, 90) << "it strikes where he stands";
    EXPECT_EQ(shot->drawnAside, Vec2(3, 1));
}

TEST_F(ShotsTest, AWeaponAndTheShotThatLeavesItAreOneBlow) {
    monster->enemy->flipX = true;
    Hits::MonsterHitsCompanion({Blow::Melee, monster, "Attack1"}, *companion->node->Get<Pet_ControlEvent>());
    monster->InstantiateBullet("Attack1", 0, companion->node);
    EXPECT_TRUE(Loop::RunUntil([] { return !Flying(); }, 3));
    EXPECT_EQ(companion->tempPetHp, 90);
}

TEST_F(ShotsTest, WhereOneWalksUpAndDownAShotFliesOnItsMonstersLine) {
    GameInformation::forestType = GameInformation::ForestType::TEMPLE;
    for (float y : {-3.f, 0.f}) {
        monster->Root()->SetPosition({10, y});
        companion->node->SetPosition({14, y});
        monster->enemy->flipX = true;
        companion->tempPetHp = 100;
        monster->InstantiateBullet("Attack1", 0, companion->node);
        EXPECT_TRUE(Loop::RunUntil([] { return !Flying(); }, 3));
        EXPECT_EQ(companion->tempPetHp, 90) << "at " << y;
        Loop::Run(30);
    }
    GameInformation::forestType = GameInformation::ForestType::NONE;
}

TEST_F(ShotsTest, AShotEndsWithItsReach) {
    companion->node->SetActive(false);
    monster->enemy->flipX = true;
    monster->rangeDistance1 = 5;
    monster->InstantiateBullet("Skill", 0, {});
    auto shot = Node::FindComponent<EnemyBullet>();
    float farthest = 0;
    Loop::RunUntil(
        [&] {
            farthest = std::max(farthest, shot->node->Position().x);
            return !Flying();
        },
        3);
    EXPECT_NEAR(farthest, 10 + 1.2f * 5, .5f);
    monster->enemy->timeScale = 0;  // while a monster is frozen its shots stand still
    monster->InstantiateBullet("Skill", 0, {});
    Vec3 at = shot->node->Position();
    Loop::Run(30);
    EXPECT_EQ(shot->node->Position(), at);
}

TEST_F(ShotsTest, OneThatASkillHeldFliesOn) {
    constexpr int late = 165;  // from this stage on all shots are of the newer kind
    int before = std::exchange(GameInformation::StageAvailable, late);
    companion->node->SetActive(false);
    monster->node->name = "popoco";
    monster->enemy->flipX = true;
    monster->rangeDistance1 = 5;
    monster->InstantiateBullet("Attack1", 0, {});
    monster->enemy->timeScale = 0;
    Loop::Run(60 * 6);  // longer than its animation
    ASSERT_EQ(Flying(), 1);
    monster->enemy->timeScale = 1;
    EXPECT_TRUE(Loop::RunUntil([] { return !Flying(); }, 3));
    GameInformation::StageAvailable = before;
}

struct BurstsTest : ShotsTest {
    Ref<EnemyControlEvent> shaman;  // a newer monster: its skill's shot bursts where it ends
    List<std::string> before = MonsterNames::NewMonsterList;

    void SetUp() override {
        ShotsTest::SetUp();
        MonsterNames::NewMonsterList.Add("Lava shaman");
        Ref<Node> root = MakeMonster("Lava shaman", {.health = 100, .attackMin = 10, .attackMax = 10});
        root->SetPosition({8, -2.7f});
        shaman = root->Child(0)->Get<EnemyControlEvent>();
        shaman->OnFirstFrame();
        shaman->SetEnabled(false);
        shaman->enemy->flipX = true;
    }
    void TearDown() override {
        MonsterNames::NewMonsterList = before;
        ShotsTest::TearDown();
    }
};

TEST_F(BurstsTest, HurtWhoStandsThere) {
    shaman->rangeDistance1 = 4;  // the flight ends right before the target
    shaman->InstantiateBullet("Skill", 0, companion->node);
    EXPECT_TRUE(Loop::RunUntil([] { return !Flying(); }, 5));
    EXPECT_EQ(companion->tempPetHp, 90);
}

TEST_F(BurstsTest, AreSeenAtWhomeverTheShotHits) {
    companion->node->Get<DrawnApart>()->SetEnabled(false);
    companion->node->drawnAside = {-9, 0};
    Ref<Node> aimedAt = Node::Create("somebody else");
    aimedAt->SetPosition({20, -2.7f});
    shaman->InstantiateBullet("Skill", 0, aimedAt);
    auto burst = [] { return Node::FindActive("Lava shamanExplosionSprite(Clone)"); };
    ASSERT_TRUE(Loop::RunUntil([&] { return bool(burst()); }, 5));
    EXPECT_NEAR(burst()->DrawnPosition().x, companion->node->DrawnPosition().x, 2);
}
