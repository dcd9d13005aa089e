// What bosses do that no other monster does.
#include <gtest/gtest.h>

#include <set>

#include "engine/core/Loop.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/Start.h"
#include "game/battle/bosses/BossClearScreen.h"
#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"
#include "game/battle/bosses/EnemyInfo_StageBoss.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/shots/EnemyBullet.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Dungeons.h"

using namespace GameInformation;

static Ref<Node> target;

struct BossesTest : testing::Test {
    void (*players)(std::vector<Combatant>&) = BattleField::addCombatants[Combatant::Character];

    void SetUp() override {
        GameStart::Prepare();
        CurMap = "Battle";
        CurHp = MaxHp = 1000;
        Tutorial_ID = completedTutorialId;
        target = Node::Create("Target");
        target->SetPosition({20, -2.7f});
        BattleField::addCombatants[Combatant::Character] = [](std::vector<Combatant>& all) {
            if (target) all.push_back({Combatant::Character, target, target, target->Position(), 1000, 0, true});
        };
    }
    void TearDown() override {
        BattleField::addCombatants[Combatant::Character] = players;
        MonsterNames::bossSkillCounts.clear();
        Loop::Reset();
        Templates::Clear();
        CurMap.clear();
        CurHp = MaxHp = 0;
    }
    static EnemyControlEvent_StageBoss& Make(const std::string& name, float x, double hp = 1000) {
        Ref<Node> root = Here::Make(name, {1, hp, 5., 10., 8., 3, 4, .05f, .5f, .9f, 1, 0, 0}, true);
        root->SetPosition({x, -2.7f});
        return *root->Child(0)->Get<EnemyControlEvent_StageBoss>();
    }
    static int Count(std::string_view name) {
        int count = 0;
        for (auto& one : BattleField::Of(Combatant::Monster)) count += one.body && one.body->name == name;
        return count;
    }
};

TEST_F(BossesTest, MalikaCallsAntsAndRisesOnceMore) {
    MonsterNames::bossSkillCounts["Malika"] = 1;
    auto& boss = Make("Malika", 10);
    EnemyInfo& info = *boss.m_pEnemyInfo;
    EXPECT_TRUE(Loop::RunUntil([] { return Count("AntSummon") >= 3; }, 30));
    EXPECT_LE(Count("AntSummon"), 9);
    EXPECT_TRUE(Loop::RunUntil([] { return Count("AntSummon") == 0; }, 30)) << "they run up to somebody, and burst";
    info.EnemyTakeDamage(5000, 1, 0);  // this hit does not kill her yet
    EXPECT_FALSE(info.wasDead);
    EXPECT_TRUE(Loop::RunUntil([&] { return info.tempBaseEnemyAttack == 10; }, 10));
    EXPECT_EQ(info.tempEnemyHp, 1000);
    EXPECT_EQ(info.tempEnemyDEF, 16);
    EXPECT_EQ(info.tempCritRate, 6);
    Loop::RunUntil([] { return Count("AntSummon") > 0; }, 30);
    info.EnemyTakeDamage(5000, 1, 0);
    Loop::Run(2);
    EXPECT_TRUE(info.wasDead);
    EXPECT_EQ(Count("AntSummon"), 0);  // they disappear with her
}

TEST_F(BossesTest, InTheTempleMalikasAntsStandWhereTheOtherGamesAreTold) {
    forestType = ForestType::TEMPLE;
    MonsterNames::bossSkillCounts["Malika"] = 1;
    Ref<Node> room = Node::Create("Room");
    room->SetPosition({-40, 0});
    Make("Malika", 10).Root()->SetParent(room);
    ASSERT_TRUE(Loop::RunUntil([] { return Count("AntSummon") >= 3; }, 30));
    for (auto& one : BattleField::Of(Combatant::Monster))
        if (one.body->name == "AntSummon") EXPECT_EQ(one.root->LocalPosition(), one.root->Position());
    forestType = ForestType::NONE;
}

TEST_F(BossesTest, AFrozenMalikaRisesAllTheSame) {
    MonsterNames::bossSkillCounts["Malika"] = 1;
    FreezeDuration = 3;
    auto& boss = Make("Malika", 10);
    EnemyInfo& info = *boss.m_pEnemyInfo;
    boss.ApplyStatusEffect(0);
    info.EnemyTakeDamage(950, 1, 0);
    ASSERT_TRUE(Loop::RunUntil([&] { return boss.IsInvulnerable(); }, 2));
    boss.ApplyStatusEffect(0);  // as if another player's hit had still been on its way
    EXPECT_TRUE(Loop::RunUntil([&] { return info.tempBaseEnemyAttack == 10 && !boss.IsInvulnerable(); }, 15));
    FreezeDuration = 0;
}

TEST_F(BossesTest, TheBarFollowsPartByPart) {
    auto& boss = Make("Tren", 10);
    boss.SetEnabled(false);
    EnemyInfo& info = *boss.m_pEnemyInfo;
    info.EnemyTakeDamage(500, 1, 0);
    Loop::Run(60 * 20);
    EXPECT_EQ(info.ImageCount, 2);  // two of five parts are empty, the third one is half full
    EXPECT_NEAR(info.tempBossHp, 100, 5);
    EXPECT_FALSE(info.BossHPList[1]->node->IsActiveIgnoringParents());
    EXPECT_TRUE(info.BossHPList[2]->node->IsActiveIgnoringParents());
    info.tempEnemyHp = 700;  // as if it had drained health
    Loop::Run(60 * 4);
    EXPECT_EQ(info.ImageCount, 1);
    EXPECT_TRUE(info.BossHPList[1]->node->IsActiveIgnoringParents());
    EXPECT_NEAR(info.BossHPList[1]->FillAmount(), .5, .02);
    auto place = [&] { return info.BossHPList[0]->node->Parent()->LocalPosition(); };
    Vec3 before = place();
    boss.enemy->flipX = !boss.enemy->flipX;
    Loop::Run(2);
    EXPECT_EQ(place(), before) << "full parts would seem to jump";
    EXPECT_EQ(info.BossHPList[1]->fillOrigin, boss.enemy->flipX);
}

TEST_F(BossesTest, TheDailyDungeonsNextMonsterIsNotCoveredByTheFallenOne) {
    Ref<Node> root = Here::Make("Forge Imp", {1, 1000., 5., 10., 8., 3, 4, .05f, .5f, .9f, 1, 0, 0}, true);
    EnemyInfo& info = *root->Child(0)->Get<EnemyInfo>();
    Loop::Run(2);
    EXPECT_TRUE(info.BossHPList[0]->node->Active());
    info.EnemyTakeDamage(5000, 1, 0);
    Loop::Run(2);
    EXPECT_FALSE(root->Find("Bar")->Active());
    Loop::Run(60);
    EXPECT_EQ(root->Child(0)->Get<SkeletonAnimation>()->drawnAlpha, 0) << "it lies where the next one comes";
}

TEST_F(BossesTest, ABarTakenOverShowsWhatIsLeft) {  // taken over from a master who has left, or after a lost connection
    Ref<Node> root = Here::Make("Tren", {1, 1000., 5., 10., 8., 3, 4, .05f, .5f, .9f, 1, 0, 0, 300.}, true);
    EnemyInfo& info = *root->Child(0)->Get<EnemyInfo>();
    Loop::Run(60 * 4);
    EXPECT_EQ(info.ImageCount, 3);
    EXPECT_NEAR(info.BossHPList[3]->FillAmount(), .5, .02);
}

TEST_F(BossesTest, TheirShotsStartWhereTheyShould) {
    struct {
        const char *boss, *attack;
        int shot;
        Vec3 from;
        ForestType where = ForestType::FOREST;
    } cases[] = {{"King Flamberg", "Skill", 1, {30, 4.3f}},
                 // in the tower of despair he stands close to his target
                 {"King Flamberg", "Skill", 0, {13, 4.3f}, ForestType::DESPAIRTOWER},
                 {"King Flamberg", "Skill2", 0, {16, 2.3f}},
                 {"popoco", "Attack1", 0, {11.5f, -.7f}},
                 {"Cieflur", "Skill2", 0, {10, 0}},
                 {"Ekifer", "Attack1", 0, {10, -1.3f}}};
    for (auto& c : cases) {
        forestType = c.where;
        auto& boss = Make(c.boss, 10);
        boss.enemy->flipX = true;
        boss.InstantiateBullet(c.attack, c.shot, {});
        Vec3 at;
        for (auto& root : Scenes::Roots())
            if (root->Active() && root->name.find("Bullet") != std::string::npos) at = root->Position();
        EXPECT_NEAR(at.x, c.from.x, .01f) << c.boss << " " << c.attack;
        EXPECT_NEAR(at.y, c.from.y, .01f) << c.boss << " " << c.attack;
        Here::Remove(boss.Root());
        for (auto& root : Scenes::Roots())
            if (root->name.find("Bullet") != std::string::npos) root->Destroy();
        Loop::Step();
    }
    forestType = ForestType::NONE;
}

TEST_F(BossesTest, AfterAFireTheNextShotFliesAgain) {  // the pool gives the same object for both shots
    auto& boss = Make("King Flamberg", 10);
    boss.SetEnabled(false);
    boss.enemy->flipX = true;
    boss.InstantiateBullet("Skill", 0, {});
    auto shot = Node::FindComponent<EnemyBullet>();
    float fire = shot->node->Get<Shape>()->height;
    Loop::RunUntil([&] { return !shot->node->Active(); }, 10);
    boss.InstantiateBullet("Attack1", 0, {});
    EXPECT_TRUE(Loop::RunUntil([&] { return shot->node->Position().x > 14; }, 2));
    EXPECT_LT(shot->node->Get<Shape>()->height, fire);
}

// In the territory the boss uses his skills in turn, however few he has, and each wind-up is followed by a skill.
TEST_F(BossesTest, WhoHoldsATerritoryUsesHisSkillsAgainAndAgain) {
    forestType = ForestType::OCCUPATION;
    for (int known : {1, 2, 3}) {
        MonsterNames::bossSkillCounts["Desto"] = known;
        auto& boss = Make("Desto", 17);
        std::set<std::string> used;
        int begun = 0, shown = 0;
        bool begins = false, shows = false;
        for (int frame = 0; frame < 60 * 60; frame++) {
            Loop::Step();
            bool skill = boss.enemy->AnimationName().starts_with("Skill");
            bool now = boss.enemyBehaviourEvent == EnemyControlEvent::EnemyBehaviourEvent::Skill;
            if (now && !begins) begun++;
            if (skill && !shows) shown++;
            begins = now;
            shows = skill;
            if (skill) used.insert(boss.enemy->AnimationName());
        }
        EXPECT_GT(shown, 5) << known;
        EXPECT_GE(shown + 1, begun) << known;
        EXPECT_EQ(int(used.size()), known);
        Here::Remove(boss.Root());
        Loop::Step();
    }
    forestType = ForestType::NONE;
}

TEST_F(BossesTest, AChargeThatIsCutShortLeavesNobodyUntouchable) {
    MonsterNames::bossSkillCounts["Cieflur"] = 2;
    auto& boss = Make("Cieflur", 10);
    auto charges = [&] { return boss.enemy->IsPlaying("Skill2"); };
    ASSERT_TRUE(Loop::RunUntil(charges, 120));
    Loop::Run(10);
    boss.isSkillUsed = true;  // as if a player's skill held all monsters on the screen
    Loop::Run(3);
    boss.isSkillUsed = false;
    EXPECT_TRUE(Loop::RunUntil([&] { return !charges() && !boss.IsInvulnerable(); }, 5));
    Loop::Run(60);
    EXPECT_FALSE(boss.IsInvulnerable());
}

TEST_F(BossesTest, AChargeAtWhoJumpsStaysOnTheGround) {
    MonsterNames::bossSkillCounts["Cieflur"] = 2;
    auto& boss = Make("Cieflur", 10);
    target->SetPosition({20, 1});
    ASSERT_TRUE(Loop::RunUntil([&] { return boss.IsInvulnerable(); }, 120));
    Loop::Run(60);
    EXPECT_EQ(boss.Root()->Position().y, -2.7f);
}

TEST_F(BossesTest, FiresBurnWhereTheyRise) {
    for (int stage : {0, 200}) {  // shots of late stages are of another kind
        StageAvailable = stage;
        forestType = ForestType::FOREST;
        auto& boss = Make("King Flamberg", 10);
        boss.SetEnabled(false);
        boss.enemy->flipX = true;
        boss.InstantiateBullet("Skill", 2, {});  // farther away than its other shots fly
        Loop::Run(10);
        int burning = 0;
        for (auto& root : Scenes::Roots())
            burning += root->Active() && root->name.find("Bullet") != std::string::npos &&
                       std::abs(root->Position().x - 40) < .01f;
        EXPECT_EQ(burning, 1) << stage;
        Loop::Run(60);
        Here::Remove(boss.Root());
        Loop::Step();
    }
    StageAvailable = 0;
}

TEST_F(BossesTest, TitanStrikesFromAfarOrFromNearby) {
    auto& boss = Make("Titan", 0);
    bool far = false, near = false;
    Loop::RunUntil(
        [&] {
            float way = target->Position().x - boss.Root()->Position().x;
            far |= boss.enemy->IsPlaying("Attack3") && way > 7;
            bool close = (boss.enemy->IsPlaying("Attack1") || boss.enemy->IsPlaying("Attack2")) && way < 5;
            near |= close;
            if (close) boss.Root()->SetPosition({0, -2.7f});  // back to the start, so that he approaches once more
            return far && near;
        },
        120);
    EXPECT_TRUE(far);
    EXPECT_TRUE(near);
}

TEST_F(BossesTest, InTheTempleTitanStepsClose) {
    forestType = ForestType::TEMPLE;
    auto companions = std::exchange(BattleField::addCombatants[Combatant::Companion], [](std::vector<Combatant>& all) {
        all.push_back({Combatant::Companion, target, target, target->Position(), 1000, 0, true});
    });
    auto& boss = Make("Titan", 0);
    int blows = 0;
    Loop::RunUntil(
        [&] { return boss.enemy->IsPlaying("Attack3") || (blows += boss.enemy->IsPlaying("Attack1")) > 200; }, 120);
    EXPECT_GT(blows, 200);
    BattleField::addCombatants[Combatant::Companion] = companions;
    forestType = ForestType::NONE;
}

TEST_F(BossesTest, NothingMovesATowersBoss) {
    auto& boss = Make("Demon_Kid", 10);
    boss.SetEnabled(false);
    Strike strike{Strike::Skill, target};
    strike.skill = "Bash";
    boss.Struck(strike);
    EXPECT_NE(boss.Root()->Position().x, 10) << "it trembles";
    Loop::Run(60);
    EXPECT_EQ(boss.Root()->Position().x, 10);
    EXPECT_EQ(boss.node->LocalPosition(), Vec3());
    EXPECT_EQ(static_cast<EnemyControlEvent_StageBoss&>(boss).known, 2);
}

TEST_F(BossesTest, AGolemKillsNobodyWhoHasJustCome) {
    auto& boss = Make("Golem", 17);
    auto kills = [&] { return boss.enemy->IsPlaying("Skill2"); };
    EXPECT_FALSE(Loop::RunUntil(kills, 20));
    EXPECT_TRUE(Loop::RunUntil(kills, 120));
}

TEST_F(BossesTest, TheVictoryTellsWhoHasDoneHowMuch) {
    currentBossRoom = "Marigold:1+Hazelnut:2+Fern:3";
    BossClearScreen::damageDealt = {500, 125, 375};
    BossClearScreen::TotalMonsterBossHP = 1000;
    Ref<Node> panel = Templates::Find("BossClearPanel")->Copy();
    panel->Get<BossClearScreen>()->Show();
    List<std::string> told;
    Loop::RunUntil([&] { return panel->Get<BossClearScreen>()->Slot1->IsActiveIgnoringParents(); }, 4);
    for (auto* row : panel->Get<BossClearScreen>()->PlayerDealList->Children())
        if (row->IsActiveIgnoringParents())
            told.Add(row->Child(0)->Get<Text>()->text + " " + row->Child(1)->Get<Text>()->text);
    EXPECT_EQ(told, (List<std::string>{"Hazelnut 125 (12%)", "Fern 375 (38%)", "Marigold 500 (50%)"}));
}
