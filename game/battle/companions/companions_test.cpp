// Companions beside a player who stands still, against monsters that do not defend themselves.
#include "game/core/tables/Companions.h"

#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/Shape.h"
#include "game/Start.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/companions/BossPetControlEvent.h"
#include "game/battle/companions/PetRecord.h"
#include "game/battle/companions/Pet_Collection.h"
#include "game/battle/companions/Pet_HitEffects.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/older/Pet_ControlEventHandler.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/Dungeons.h"
#include "game/flow/hub/companions/LobbyPetClick.h"
#include "game/items/growth/CompanionSkillPreview.h"
#include "tests/Monsters.h"

using namespace GameInformation;

namespace {

struct CompanionsTest : testing::Test {
    Ref<PlayerController> player;

    void SetUp() override {
        GameStart::Prepare();
        SceneName = "Forest";
        CurMap = "Battle";
        monsterNeedTokill = 99;
        CurHp = MaxHp = 1000;
        CurMp = MaxMp = 100;
        Ref<Node> eye = Node::Create("Camera");
        eye->SetPosition({20 + Mode::Now().eye.x, 0});
        eye->Add<Camera>()->size = 8.25f;
        Ref<Node> root = Here::Make("PlayerMaleForest");
        root->SetPosition({20, -2.7f});
        player = root->Child(0)->Get<PlayerController>();
        player->SetEnabled(false);  // it only stands there
        player->player->flipX = player->isStanding = player->isBattling = true;
    }
    void TearDown() override {
        Loop::Reset();
        Templates::Clear();
        SceneName.clear();
        CurMap.clear();
        monsterNeedTokill = 0;
        CurHp = MaxHp = 0;
        CurMp = MaxMp = 0;
        ResetPetBuff();
    }

    static PetItem Item(const std::string& type, float reach) {
        PetItem item;
        item.petName = "Hearth Fox";
        item.petType = type;
        item.petSkillTime = 12;
        item.petMaxHP = 100;
        item.petGrade = PetItem::PetGrade::THREESTAR;
        item.petAttackMin = item.petAttackMax = 100;
        item.petDefense = 5;
        item.petAttack1Distance = item.petAttack2Distance = reach;
        item.petSkillDistance = reach + 1;
        item.petMovementDistance = 12;
        item.petMovementSpeed = .15f;
        item.petMovementSpeedTimeScale = item.petAttackSpeedTimeScale = 1;
        item.petSkillDamageMultiplier = 2;
        return item;
    }
    static Pet_ControlEvent& Make(const PetItem& item, int slot = 0, float x = 20) {
        Ref<Node> root = Here::Make(item.petName + "Forest", PetRecord::Of(item, slot, {x, -2.7f, 0}));
        return *root->Get<Pet_ControlEvent>();
    }
    static EnemyInfo& Monster(float x, double hp = 1000) {
        Ref<Node> root = MakeMonster("Lupin", {.health = hp, .attackMin = 50, .attackMax = 100, .defence = 10});
        root->SetPosition({x, -2.7f});
        auto monster = root->Child(0)->Get<EnemyControlEvent>();
        monster->OnFirstFrame();
        monster->isStunFragment = true;  // it only stands there
        monster->stunDuration = 1e6f;
        return *monster->m_pEnemyInfo;
    }
    // Each hit throws the monster away, so it is put back before each frame.
    static bool RunUntilBeside(EnemyInfo& monster, const std::function<bool()>& holds) {
        Ref<Node> root = monster.node->Parent();
        Vec3 at = root->Position();
        return Loop::RunUntil(
            [&] {
                root->SetPosition(at);
                return holds();
            },
            60);
    }
};

}  // namespace

TEST_F(CompanionsTest, ItsRecordMakesItInEveryGame) {
    PetItem item = Item("Archer", 7);
    item.petName = "Star-Hunter 2";
    item.petPositionIndex = 2;
    item.PetAdditionalDefToPlayer = .25f;
    item.AmuletData = Shared<AccessoryItem>::New();
    item.AmuletData->MainOption.OptionKinds = AccessoryItem::ItemOptions::ATK;
    item.AmuletData->MainOption.Value = 10;
    auto record = PetRecord::Of(item, 3, {5, -2.7f, 1});
    ASSERT_EQ(record.size(), 108u);
    auto& companion = *Here::Make("Star-Hunter 2Forest", record)->Get<Pet_ControlEvent>();
    EXPECT_EQ(companion.OriginalName, "StarHunter");
    EXPECT_EQ(companion.petEquippedIndex, 3);
    EXPECT_EQ(companion.PetAdditionalDefToPlayer, .25f);
    EXPECT_NEAR(companion.thisPetInfo->petAtkMin, 110, 1e-4);
    EXPECT_EQ(companion.node->Position(), Vec3(5, -2.7f, 1));
    EXPECT_EQ(companion.petAttackSpeedTimeScale, .8f);  // archers in the front row are slower

    record[97] = 5;  // this value must be a float
    LogWatcher before = SetLogWatcher([](bool, std::string_view) { return false; });
    auto& wrong = *Here::Make("Star-Hunter 2Forest", record)->Get<Pet_ControlEvent>();
    SetLogWatcher(before);
    EXPECT_EQ(wrong.petName, "");
    EXPECT_EQ(wrong.thisPetInfo->origPetHp, 0);
}

TEST_F(CompanionsTest, AtTheSingleBossItStaysByItsPlayerAndFightsAsLongAsHeStands) {
    Ref<Node> root = Here::Make("Hearth FoxPetBoss", PetRecord::Of(Item("Fighter", 2), 0, {19, -2.7f, 0}));
    auto& companion = *root->Get<BossPetControlEvent>();
    EnemyInfo& far = Monster(26);
    Loop::Run(200);
    EXPECT_FALSE(companion.targetEnemy);
    EXPECT_EQ(far.tempEnemyHp, 1000);
    EnemyInfo& near = Monster(23);
    EXPECT_TRUE(RunUntilBeside(near, [&] { return companion.CharacterThatCanTarget() == near.node->Parent(); }));
    EXPECT_TRUE(RunUntilBeside(near, [&] { return near.tempEnemyHp < 1000; }));
    companion.PetTakeDamage({}, 5000);
    EXPECT_EQ(companion.thisPetInfo->tempPetHp, 99);
    EXPECT_EQ(companion.SkillBlow(), 3) << "elsewhere it is 4";

    CurHp = 0;
    companion.PlayerDead();
    Loop::Run(10);
    double left = near.tempEnemyHp = 1000;
    Loop::Run(400);
    EXPECT_EQ(near.tempEnemyHp, left) << "it stands by its player";
    CurHp = MaxHp;
    EXPECT_TRUE(RunUntilBeside(near, [&] { return near.tempEnemyHp < left; })) << "and goes on once he is up";
}

TEST_F(CompanionsTest, OnOneSpotEachOfThemIsSeenBesideItsPlayer) {
    List<Ref<Node>> there;
    for (int slot = 0; slot < 3; slot++) there.Add(Make(Item("Fighter", 2), slot).node);
    for (auto& one : there) one->Get<Pet_ControlEvent>()->SetEnabled(false);  // they only stand there
    Loop::Run(120);
    List<float> drawn{20};
    for (auto& one : there) {
        EXPECT_EQ(one->Position().x, 20) << "only its picture has moved";
        float x = one->DrawnPosition().x;
        for (float other : drawn) EXPECT_GT(std::abs(x - other), 2);
        drawn.Add(x);
    }
}

TEST_F(CompanionsTest, OneThatGetsItsSizeLateIsDrawnAsNearAsOthers) {
    auto drawnAt = [](float sizeInFirstFrame) {
        Ref<Node> one = Make(Item("Fighter", 2)).node;
        one->Get<Pet_ControlEvent>()->SetEnabled(false);
        Vec3 scale = one->LocalScale();
        one->SetLocalScale(scale * sizeInFirstFrame);
        Loop::Step();
        one->SetLocalScale(scale);
        Loop::Run(120);
        float x = one->DrawnPosition().x;
        one->Destroy();
        Loop::Step();
        return x;
    };
    EXPECT_NEAR(drawnAt(3), drawnAt(1), .1f);
}

TEST_F(CompanionsTest, AMonsterThatFriendsFightFromBothSidesIsDrawnBetweenThem) {
    Ref<Node> friendsRoot = Here::Make("PlayerMaleForest");
    friendsRoot->Child(0)->Get<PlayerController>()->SetEnabled(false);
    for (const char* kind : {"Lupin", "Demon"}) {
        Ref<Node> monster = MakeMonster(kind, {.health = 1000, .attackMin = 5, .attackMax = 10});
        monster->Child(0)->Get<EnemyControlEvent>()->SetEnabled(false);  // it only stands there
        for (float side : {-1.f, 1.f}) {
            monster->SetPosition({20 + side, -2.7f});
            friendsRoot->SetPosition({20 + 2 * side, -2.7f});
            player->node->GetInChildren<SkeletonAnimation>()->flipX = side > 0;  // both look at it
            friendsRoot->GetInChildren<SkeletonAnimation>()->flipX = side < 0;
            Loop::Run(200);
            float own = player->node->DrawnPosition().x;
            float away = monster->DrawnPosition().x - own, friendAway = friendsRoot->DrawnPosition().x - own;
            EXPECT_GT(away * side, 1) << kind;
            EXPECT_GT(friendAway * side, away * side + 1) << kind;
        }
        Here::Remove(monster);
        Loop::Step();
    }
}

TEST_F(CompanionsTest, AFriendOnThePlayersSpotDoesNotChangeSidesWithEachStep) {
    Ref<Node> friendsRoot = Here::Make("PlayerMaleForest");
    friendsRoot->Child(0)->Get<PlayerController>()->SetEnabled(false);
    struct {
        float x, side;
    } steps[] = {{20.8f, 1}, {19.2f, 1}, {17, -1}};
    for (auto& [x, side] : steps) {
        friendsRoot->SetPosition({x, -2.7f});
        Loop::Run(200);
        EXPECT_GT((friendsRoot->DrawnPosition().x - player->node->DrawnPosition().x) * side, 1) << x;
    }
}

TEST_F(CompanionsTest, OneMakesRoomForItsPlayersFriendAndStaysBeforeARival) {
    Ref<Node> companion = Make(Item("Fighter", 2)).node;
    companion->Get<Pet_ControlEvent>()->SetEnabled(false);
    companion->SetPosition({21.5f, -2.7f});
    Ref<Node> otherRoot = Here::Make("PlayerMaleForest");
    otherRoot->SetPosition({23, -2.7f});
    auto other = otherRoot->Child(0)->Get<PlayerController>();
    other->SetEnabled(false);
    for (int side : {0, 2}) {
        other->side = side;
        Loop::Run(200);
        float x = companion->DrawnPosition().x, own = player->node->DrawnPosition().x;
        EXPECT_EQ(own < x && x < otherRoot->DrawnPosition().x, side != 0);
    }
}

TEST_F(CompanionsTest, OneWithoutRoomBeforeItsPlayerIsDrawnBehindHim) {
    Ref<Node> companion = Make(Item("Fighter", 2)).node;
    companion->Get<Pet_ControlEvent>()->SetEnabled(false);
    List<Ref<Node>> monsters;
    for (int i = 0; i < 5; i++) {
        monsters.Add(MakeMonster("Lupin", {.health = 1000, .attackMin = 5, .attackMax = 10}));
        monsters.back()->Child(0)->Get<EnemyControlEvent>()->SetEnabled(false);  // it only stands there
    }
    for (float side : {-1.f, 1.f}) {
        player->node->GetInChildren<SkeletonAnimation>()->flipX = side > 0;
        companion->SetPosition({20 + side, -2.7f});
        for (auto& monster : monsters) monster->SetPosition({20 + 3 * side, -2.7f});
        Loop::Run(300);
        EXPECT_LT((companion->DrawnPosition().x - player->node->DrawnPosition().x) * side, 0);
    }
}

TEST_F(CompanionsTest, ABossWhomThePlayersCharacterFacesIsDrawnInFrontOfIt) {
    auto known = MonsterNames::StageBossList;
    MonsterNames::StageBossList.Add("Leathan");
    Ref<Node> boss = MakeMonster("Leathan", {.health = 1000, .attackMin = 5, .attackMax = 10});
    Loop::Step();
    boss->Child(0)->Get<EnemyControlEvent>()->SetEnabled(false);  // he only stands there
    for (float side : {-1.f, 1.f, -1.f}) {
        boss->SetPosition({20 + .3f * side, -2.7f});
        boss->Child(0)->Get<SkeletonAnimation>()->flipX = side > 0;  // he looks away from it
        player->node->GetInChildren<SkeletonAnimation>()->flipX = side > 0;
        Loop::Run(200);
        EXPECT_GT((boss->DrawnPosition().x - player->node->DrawnPosition().x) * side, 1);
    }
    MonsterNames::StageBossList = known;
}

TEST_F(CompanionsTest, OneThatComesBackHurtShowsIt) {
    PetStoreData was;
    was.x = 7;
    was.tempPetHp = 40;
    Ref<Node> root = Here::Make("Hearth FoxForest", PetRecord::Of(Item("Tanker", 2), 0, {20, -2.7f, 0}, &was));
    auto& companion = *root->Get<Pet_ControlEvent>();
    EXPECT_EQ(root->Position().x, 7);
    Loop::Step();
    EXPECT_NEAR(companion.thisPetInfo->foregroundHp->fillAmount, .4, 1e-6);
    EXPECT_EQ(companion.thisPetInfo->foregroundHp->type, ImageType::Filled) << "its bar would look full";

    auto& copy = *Make(Item("Tanker", 2)).thisPetInfo;  // the companion in another player's game
    copy.MarshallingData(companion.thisPetInfo->SerializationData());
    Loop::Step();
    EXPECT_NEAR(copy.foregroundHp->fillAmount, .4, 1e-6);
}

TEST_F(CompanionsTest, EachClassChoosesItsOwnTarget) {
    Monster(23);
    Monster(26, 500);
    Monster(14);
    Monster(40, 1);
    struct {
        const char* type;
        float at, target;
    } cases[] = {{"Fighter", 16, 14}, {"Assassin", 20, 26}, {"Tanker", 25, 23}, {"Mage", 26, 26}};
    for (auto& c : cases) {
        auto& companion = Make(Item(c.type, 7), 0, c.at);
        EXPECT_TRUE(Loop::RunUntil([&] { return bool(companion.targetEnemy); }, 1)) << c.type;
        EXPECT_EQ(companion.targetEnemy->Position().x, c.target) << c.type;
        Here::Remove(companion.node);
        Loop::Step();
    }
}

TEST_F(CompanionsTest, NearAndFarTheyWinAlone) {
    for (const char* type : {"Fighter", "Mage"}) {
        EnemyInfo& monster = Monster(30, 600);
        auto& companion = Make(Item(type, type == std::string("Mage") ? 7 : 2));
        EXPECT_TRUE(Loop::RunUntil([&] { return monster.Dead(); }, 60)) << type << " leaves " << monster.tempEnemyHp;
        Here::Remove(companion.node);
        Loop::Step();
    }
}

TEST_F(CompanionsTest, WhoShootsFromAfarStandsWhereTheySeeIt) {
    player->parent->SetPosition({26, -2.7f});  // right of the camera's middle
    Ref<Node> root =
        MakeMonster("Dream forest fairy", {.health = 1000, .attackMin = 50, .attackMax = 100, .defence = 10});
    root->SetPosition({36, -2.7f});
    auto& fairy = *root->Child(0)->Get<EnemyControlEvent>();
    auto attacks = [&] { return fairy.enemyBehaviourEvent == EnemyControlEvent::EnemyBehaviourEvent::Attack; };
    for (int shot = 0; shot < 4; shot++) {
        ASSERT_TRUE(Loop::RunUntil(attacks, 20));
        EXPECT_TRUE(BattleField::IsOnScreen(root->Position().x)) << root->Position().x;
        ASSERT_TRUE(Loop::RunUntil([&] { return !attacks(); }, 20));
    }
}

TEST_F(CompanionsTest, WhereOneWalksUpAndDownNobodyBeatsTheAir) {
    forestType = ForestType::TEMPLE;
    SceneName = "CooperativeForest";
    constexpr Vec3 place{26, -2.7f, -2.7f};
    for (const char* type : {"Fighter", "Archer"})
        // the companion chooses at random how far it shifts the spot from which it attacks
        for (float aside : {0.f, 1.f})
            for (float above : {-.5f, .5f}) {
                EnemyInfo& monster = Monster(26, 1e6);
                monster.node->Parent()->SetLocalScale({.5f, .5f, .5f});
                auto& companion = Make(Item(type, type == std::string("Archer") ? 7 : 2));
                companion.node->SetPosition(place + Vec3{-9, 6 * above, 6 * above});
                Chance::Next({aside, above});
                Loop::Step();
                Chance::Next({});
                int blows = 0, hits = 0;
                bool strikes = false;
                while (blows < 12) {
                    monster.node->Parent()->SetPosition(place);
                    monster.node->SetLocalPosition({});
                    double before = monster.tempEnemyHp;
                    Loop::Step();
                    hits += monster.tempEnemyHp < before;
                    bool now = companion.petBehaviourEvent == Pet_ControlEvent::PetBehaviourEvent::Attack;
                    if (strikes && !now) blows++;
                    strikes = now;
                }
                EXPECT_GE(hits, 6) << type << ' ' << aside << ' ' << above;
                Here::Remove(companion.node);
                Here::Remove(monster.node->Parent());
                Loop::Run(3);
            }
    forestType = ForestType::NONE;
}

TEST_F(CompanionsTest, RivalsCriticalBlowsMeetArmourTheirCriticalSkillsDoNot) {
    auto stage = Node::Create("Stage")->Add<ForestGenerator>();
    stage->node->SetActive(false);
    stage->entranceComplete = true;
    GeneratorParent::forestGenerator = stage;
    for (auto [motion, damage] : {std::pair("Attack1", 140), {"Skill", 175}}) {
        auto &rival = Make(Item("Fighter", 2)), &struck = Make(Item("Tanker", 2));
        rival.side = 2;
        Pet_Info &by = *rival.thisPetInfo, &on = *struck.thisPetInfo;
        by.m_PVPpetAtkMin = by.m_PVPpetAtkMax = 100;
        by.CriticalRate = 1;
        by.CriticalDamage = .5;
        on.origPetHp = on.tempPetHp = 1000;
        on.Defence = 20;
        rival.pet->SetAnimationName(motion);
        Chance::Next({.5, .5, .5});
        Hits::RivalHitsCompanion(struck, *rival.blade->Get<Shape>());
        EXPECT_NEAR(1000 - on.tempPetHp, damage, .01) << motion;
        Chance::Next({});
    }
    GeneratorParent::forestGenerator = {};
}

TEST_F(CompanionsTest, AmongRivalsSlugoomLeapsOverWhomHeStrikes) {
    player->parent->SetPosition({0, -6.5f});
    Camera::Main()->node->SetPosition({Mode::Now().eye.x, 0});
    EnemyInfo& monster = Monster(6, 1e6);
    Ref<Node> foe = monster.node->Parent();
    PetItem item = Item("Fighter", 2);
    item.petName = "Slugoom";
    Ref<Node> root = Here::Make("SlugoomArena", PetRecord::Of(item, 0, {0, -6.5f, -6.5f}));
    auto& slugoom = *root->Get<Pet_ControlEvent>();
    bool leaps = false;
    EXPECT_TRUE(Loop::RunUntil(
        [&] {
            foe->SetPosition({6, -6.5f, -6.5f});
            if (slugoom.pet->IsPlaying("Skill")) return leaps |= root->Position().x > 7;
            slugoom.randomAttack = 3;
            slugoom.tempSkillCooldown = 0;
            return false;
        },
        20));
    double left = monster.tempEnemyHp;
    EXPECT_TRUE(RunUntilBeside(monster, [&] { return !slugoom.pet->IsPlaying("Skill"); }));
    EXPECT_LT(monster.tempEnemyHp, left) << "and strikes from there";
    EXPECT_TRUE(root->Get<Shape>()->IsEnabled());
}

TEST_F(CompanionsTest, TheHealerComesWhenHeIsNeeded) {
    Monster(25);
    PetItem item = Item("SupportBuff", 3);
    item.skillBuffIncludePlayer = item.isBulletSkillFollowPosition = true;
    item.PetAdditionalHpToPlayer = .3f;
    item.PetHpRequiredToPlayer = .5f;
    auto& healer = Make(item);
    Loop::Run(60 * 5);
    EXPECT_EQ(healer.tempSkillCooldown, 0);
    CurHp = 400;
    EXPECT_TRUE(Loop::RunUntil([] { return CurHp != 400; }, 5));
    EXPECT_NEAR(CurHp, 700, .01);
    Loop::Run(60 * 5);
    EXPECT_NEAR(CurHp, 700, .01);  // each use of the skill heals once
}

TEST_F(CompanionsTest, WhatTheyLendIsGivenBackToTheLastBit) {
    PetItem item = Item("SupportBuff", 3);
    item.PetAdditionalAttackToCompanion = .3f;
    item.PetAdditionalAttackToCompanionDuration = 2;
    item.PetAdditionalMovementSpeedToCompanion = .7f;
    item.PetAdditionalMovementSpeedToCompanionDuration = 2;
    item.PetAdditionalDefToPlayer = .1f;
    item.PetAdditionalDefToPlayerDuration = 2;
    item.PetSubtractAttackToEnemy = .3f;
    item.PetSubtractAttackToEnemyDuration = 2;
    item.PetSubtractDefToEnemy = 3;
    item.PetSubtractDefToEnemyDuration = 2;
    auto& giver = Make(item, 1);
    giver.Follow(*player);
    auto& other = Make(Item("Fighter", 2), 0);
    EnemyInfo& monster = Monster(60);
    auto body = monster.node->Get<EnemyControlEvent>();
    for (int cast = 0; cast < 3; cast++) {  // using the skill again renews its effects, they do not add up
        giver.CheckBuffForCompanion(other);
        giver.CheckBuff();
        giver.CheckDebuff(*body);
    }
    EXPECT_NEAR(other.thisPetInfo->petAtkMax, 130, 1e-4);
    EXPECT_NEAR(other.petMovementSpeed, .255f, 1e-5);
    EXPECT_NEAR(PetAdditionalDefToPlayer, .1f, 1e-6);
    EXPECT_NEAR(monster.tempMaxEnemyAttack, 70, 1e-4);
    EXPECT_NEAR(monster.tempEnemyDEF, 7, 1e-4);
    player->SetEnabled(true);
    Loop::Run(60 * 3);
    EXPECT_EQ(other.thisPetInfo->petAtkMax, 100);
    EXPECT_EQ(other.petMovementSpeed, .15f);
    EXPECT_EQ(PetAdditionalDefToPlayer, 0);
    EXPECT_EQ(monster.tempMaxEnemyAttack, 100);
    EXPECT_NEAR(monster.tempEnemyDEF, 10, 1e-9);
}

TEST_F(CompanionsTest, IceBitesUntilItFallsOnce) {
    auto& companion = Make(Item("Tanker", 2));
    Ref<Node> root = MakeMonster("SnowLady", {.health = 1000, .attackMin = 50, .attackMax = 50, .defence = 10});
    auto lady = root->Child(0)->Get<EnemyControlEvent>();
    lady->OnFirstFrame();
    root->SetActive(false);  // she herself must do nothing
    companion.PetAnim("Running", true);
    Hits::MonsterHitsCompanion({Blow::Snow, lady, "Skill"}, companion);
    EXPECT_EQ(companion.thisPetInfo->tempPetHp, 100);  // the freezing itself costs no health yet
    EXPECT_GT(lady->m_pEnemyInfo->DrainDamage, 20) << "she lives on it";
    Loop::Run(60 * 2 + 30);
    EXPECT_NEAR(companion.thisPetInfo->tempPetHp, 94, .01);
    EXPECT_TRUE(companion.pet->IsPlaying("Idle")) << "it runs on in the ice";
    companion.PetTakeDamage({}, 500);
    EXPECT_EQ(companion.petBehaviourEvent, Pet_ControlEvent::PetBehaviourEvent::Dying);
    EXPECT_FALSE(companion.thisPetInfo->foregroundHp->node->Active()) << "its empty bar would hang over it";
    double left = companion.thisPetInfo->tempPetHp;
    EXPECT_FALSE(companion.isFreeze);
    Ref<Node> fallen = companion.node;
    EXPECT_TRUE(Loop::RunUntil([&] { return !fallen->Active(); }, 5));
    EXPECT_EQ(companion.thisPetInfo->tempPetHp, left);
}

TEST_F(CompanionsTest, ASkillThatFallsOnOneHurtsAllAroundAndALastingOneGoesOn) {
    for (auto [name, least, most] : {std::tuple("Hearth Fox", 1, 2), {"Agni", 4, 7}}) {
        EnemyInfo* monsters[] = {&Monster(30, 1e6), &Monster(30.4f, 1e6)};
        PetItem item = Item("Mage", 7);
        item.petName = name;
        auto& companion = Make(item, 0, 26);
        companion.isFreeze = true;  // it does nothing by itself
        companion.InstantiateBullet("Skill", monsters[0]->node->Parent(), 1, 30);
        int hits[2] = {};  // a monster that was thrown can fall into the skill again
        for (int i = 0; i < 60 * 6; i++) {
            double before[] = {monsters[0]->tempEnemyHp, monsters[1]->tempEnemyHp};
            Loop::Step();
            for (int j = 0; j < 2; j++) hits[j] += monsters[j]->tempEnemyHp < before[j];
        }
        for (int hit : hits) EXPECT_TRUE(hit >= least && hit <= most) << name << " hits " << hit << " times";
        EXPECT_TRUE(Node::FindActive(name + std::string("HitEffect(Clone)")) ||
                    Camera::Main()->node->Get<CameraShake>())
            << name << " has a spark of its own";
        for (auto* monster : monsters) Here::Remove(monster->node->Parent());
        Here::Remove(companion.node);
        Loop::Step();
    }
}

TEST_F(CompanionsTest, ACandleBurnsOnceAndNobodyWhomManyFight) {
    PetItem item = Item("Mage", 7);
    item.petName = "Warlock";
    item.petSkillDamageMultiplier = .01f;
    Ref<Node> warlock = Make(item).node;
    warlock->Get<Pet_ControlEvent>()->isFreeze = true;
    for (bool shared : {false, true}) {
        EnemyInfo& monster = Monster(24, 1000);
        if (shared) monster.node->Add<SharedBoss>();
        for (int skill = 0; skill < 3; skill++) {
            monster.node->Get<EnemyControlEvent>()->InstantiatePetHitEffect("WarlockSkill", 0, warlock);
            EXPECT_TRUE(Node::FindActive("WarlockHitEffect(Clone)"));
            Loop::Run(60);
        }
        EXPECT_NEAR(monster.tempEnemyHp, shared ? 1000 : 970, 10.1);
        Here::Remove(monster.node->Parent());
        Loop::Step();
    }
}

TEST_F(CompanionsTest, EachOfTwoWarlocksLightsACandle) {
    EnemyInfo& monster = Monster(30, 1e6);
    PetItem item = Item("Mage", 7);
    item.petName = "Warlock";
    item.petSkillDamageMultiplier = .01f;
    Pet_ControlEvent* both[] = {&Make(item, 0, 26), &Make(item, 1, 26)};
    for (auto* one : both) one->isFreeze = true;  // they do nothing by themselves
    for (int candles : {1, 1, 2}) {               // the first companion uses its skill twice
        both[candles - 1]->InstantiateBullet("Skill", monster.node->Parent(), 1, 0);
        Loop::Run(60 * 3);
        EXPECT_EQ(monster.node->GetAllInChildren<Pet_HitEffects>().Count(), candles);
    }
}

TEST_F(CompanionsTest, TheDrumCallsAGoatForAWhile) {
    EnemyInfo& monster = Monster(27, 1e6);
    PetItem item = Item("Mage", 7);
    item.petName = "Tribal Warrior";
    item.PetAdditionalHpToCompanion = item.PetAdditionalAttackToCompanion = .5f;
    item.PetAdditionalDefToCompanion = .5f;
    item.PetAdditionalDefToCompanionDuration = 4;
    auto& drummer = Make(item);
    drummer.tempSkillCooldown = 0;
    auto goat = [&]() -> Pet_ControlEvent* {
        for (auto* one : Pet_ControlEvent::AllOnField())
            if (one->isSummon) return one;
        return nullptr;
    };
    EXPECT_TRUE(RunUntilBeside(monster, [&] { return goat() != nullptr; }));
    ASSERT_TRUE(goat());
    EXPECT_EQ(goat()->thisPetInfo->tempPetHp, 50);
    EXPECT_EQ(goat()->node->name, "GdHuay Chivo(Clone)");
    std::vector<Value> record = goat()->node->Get<NetworkView>()->data;
    EXPECT_EQ(record.size(), 23u) << "older versions of the game read no other size";
    record.resize(21);  // as other games send it
    EXPECT_NO_THROW(PetRecord::Read(record, *goat()));
    goat()->SetStun(3);  // a stun does not keep it from leaving
    EXPECT_TRUE(Loop::RunUntil([&] { return !goat(); }, 9));
}

TEST_F(CompanionsTest, WhoShootsAlsoShootsInTheBook) {
    GameDictionary::companionInfoList = {{.Companion_Name = "Storm Heron", .Companion_Type_ID = 6}};
    Ref<Node> canvas = Node::Create("Canvas");
    canvas->Add<Canvas>();
    auto preview = Templates::Find("CompanionSkillPreviewPanel")->Copy(canvas)->Get<CollectionCompanionSkillPreview>();
    preview->SetCompanion("Storm Heron", true, 5);
    auto shot = [&] { return preview->companion->GetInChildren<Pet_CollectionBullet>(); };
    preview->OnAttackClick();
    EXPECT_TRUE(Loop::RunUntil([&] { return bool(shot()); }, 1));
    EXPECT_TRUE(Loop::RunUntil([&] { return !shot(); }, 2));  // the shot has reached its end
    GameDictionary::companionInfoList.clear();
}

TEST_F(CompanionsTest, MotionsThatSayWhatIsHeardAreHeardInBookAndVillage) {
    for (bool village : {false, true}) {
        Ref<Node> root = Node::Create("GdHearth FoxLobby");
        auto figure = Node::Create("Figure", root)->Add<SkeletonAnimation>();
        if (village)
            root->Add<LobbyPetClick>()->useSpineEventSound = true;
        else
            root->Add<Pet_Collection>()->useSpineEventSound = true;
        Loop::Step();
        std::string sound = village ? "VillageBark" : "BookBark";
        figure->onEvent.Run({0, "playSound", sound});
        EXPECT_TRUE(MemoryPool_Sound::Instance()->FindItem(sound)) << sound;
    }
}

TEST_F(CompanionsTest, AllStandStillForAnothersGreatSkill) {
    Ref<Node> canvas = Node::Create("Scenes");
    Ref<Node> root = Node::Create("Stage");
    root->SetActive(false);
    auto stage = root->Add<ForestGenerator>();
    stage->petCutSceneCanvas = canvas;
    GeneratorParent::forestGenerator = stage;
    Ref<Node> scene = Node::Create("Winter Wolf", canvas);
    auto& companion = Make(Item("Fighter", 2));
    Monster(27);
    Loop::Run(30);
    EXPECT_EQ(companion.node->Position(), Vec3(20, -2.7f, 0));
    EXPECT_EQ(companion.pet->timeScale, 0);
    scene->DestroyNow();
    Loop::Run(30);
    EXPECT_NE(companion.node->Position().x, 20);
    EXPECT_EQ(companion.pet->timeScale, 1);
    GeneratorParent::forestGenerator = {};
}

TEST_F(CompanionsTest, NobodyStaysHeldIfThePlayerFallsInAGreatSkill) {
    Ref<Node> canvas = Node::Create("Scenes");
    auto stage = Node::Create("Stage")->Add<ForestGenerator>();
    stage->node->SetActive(false);
    stage->petCutSceneCanvas = canvas;
    GeneratorParent::forestGenerator = stage;
    stage->miniMap = Node::Create("Map");
    SetisAutoPlay(true);
    EnemyInfo& monster = Monster(27, 1e6);
    auto figure = monster.node->Get<SkeletonAnimation>();
    PetItem item = Item("Mage", 7);
    item.premiumCompanion = true;
    auto& companion = Make(item);
    EXPECT_TRUE(RunUntilBeside(monster, [&] {
        stage->petUseSkill = false;  // the stage itself does not run
        return canvas->ChildCount() > 0;
    }));
    EXPECT_EQ(player->player->timeScale + figure->timeScale, 0);
    stage->isIncreaseExp = true;
    companion.PlayerDead();
    Loop::Step();
    EXPECT_EQ(player->player->timeScale, 1);
    EXPECT_EQ(figure->timeScale, 1);
    EXPECT_FALSE(stage->miniMap->Active()) << "the fight is over";
    SetisAutoPlay(false);
    GeneratorParent::forestGenerator = {};
}

TEST_F(CompanionsTest, OneThatItsTemplateDescribesFightsInItsStrip) {
    EnemyInfo& monster = Monster(28);
    Ref<Node> root = Node::Create("Guard");
    root->SetPosition({22, -2.7f});
    root->Add<Pet_Info>();
    auto guard = root->Add<Pet_ControlEvent_AI>();
    guard->pet = Node::Create("Figure", root)->Add<SkeletonAnimation>();
    guard->petName = "Storm Heron";
    guard->petTypeName = "Mage";
    guard->numbers.origPetHp = 100;
    guard->numbers.petAtkMin = guard->numbers.petAtkMax = 100;
    guard->petAttack1Distance = guard->petAttack2Distance = guard->petSkillDistance = 6;
    guard->petMovementDistance = 14;
    guard->petMinusMovementDistance = 2;
    guard->petMovementSpeed = .15f;
    for (auto& attack : guard->attacks) attack.waits = {.2f};
    guard->OnCreated();
    EXPECT_TRUE(Loop::RunUntil([&] { return monster.tempEnemyHp < 1000; }, 20));
    guard->PetTakeDamage({}, 10, "SnowLady", "Skill");
    EXPECT_FALSE(guard->isFreeze);
    EXPECT_EQ(guard->thisPetInfo->tempPetHp, 90);
}

static Ref<Pet_ControlEventHandler> ByTactics(const std::string& type) {
    Ref<Node> root = Node::Create("Guard");
    root->SetPosition({22, -2.7f});
    root->Add<Pet_Info>();
    auto guard = root->Add<Pet_ControlEventHandler>();
    guard->pet = Node::Create("Figure", root)->Add<SkeletonAnimation>();
    guard->petName = "Storm Heron";
    guard->petTypeName = type;
    guard->numbers.origPetHp = 100;
    guard->numbers.petAtkMin = guard->numbers.petAtkMax = 100;
    guard->petAttack1Distance = guard->petAttack2Distance = guard->petSkillDistance = 3;
    guard->petMovementDistance = 14;
    guard->petMinusMovementDistance = 2;
    guard->petMovementSpeed = .15f;
    guard->petDistanceToPlayer = 4;
    for (auto& attack : guard->attacks) attack.waits = {.2f};
    guard->OnCreated();
    return guard;
}

TEST_F(CompanionsTest, ByTacticsEachClassFightsUntilTheStageIsWon) {
    for (const char* type : {"Archer", "Assassin", "Fighter", "SupportDeBuff", "Tanker"}) {
        SCOPED_TRACE(type);
        auto guard = ByTactics(type);
        EnemyInfo& monster = Monster(28);
        Loop::Run(2);
        EXPECT_NEAR(guard->node->Position().x, 24, .7f) << "beside its player";
        auto strikes = [&] { return guard->petBehaviourEvent == Pet_ControlEvent::PetBehaviourEvent::Attack; };
        EXPECT_TRUE(Loop::RunUntil(strikes, 20));
        monsterNeedTokill = 0;
        EXPECT_TRUE(Loop::RunUntil([&] { return !strikes(); }, 20));
        EXPECT_FALSE(Loop::RunUntil(strikes, 5));
        monsterNeedTokill = 99;
        monster.node->Parent()->Destroy();
        guard->node->Destroy();
        Loop::Run(2);
    }
}

TEST_F(CompanionsTest, OneByTacticsPausesBetweenItsBlowsAndWaitsAtItsPlace) {
    auto guard = ByTactics("Mage");
    EnemyInfo& monster = Monster(28);
    Loop::Run(60);
    EXPECT_EQ(guard->m_eTatics, Pet_ControlEventHandler::ETatics::IDLE) << "it pauses first";
    EXPECT_TRUE(Loop::RunUntil([&] { return monster.tempEnemyHp < 1000; }, 20)) << "also with a short reach";
    monster.node->Parent()->SetPosition({34, -2.7f});  // off the screen
    EXPECT_TRUE(Loop::RunUntil([&] { return guard->m_eTatics == Pet_ControlEventHandler::ETatics::INDUCE; }, 10));
}

TEST_F(CompanionsTest, StepsThatDisagreeDoNotHoldTheGame) {
    using enum CustomAI::BehaviorState;
    std::string order;
    bool second = false;
    CustomAI last([&] { return second; }, Attack, nullptr, [&] { order += 'b'; });
    CustomAI first([] { return true; }, Running, &last, [&] { order += 'a'; });
    first.Start();
    Loop::Run(10);
    EXPECT_LT(order.size(), 30u);
    second = true;
    Loop::Run(5);
    order.clear();
    first.Start();
    EXPECT_EQ(order, "ba");
    EXPECT_EQ(CustomAI::staticState, Attack);
}
