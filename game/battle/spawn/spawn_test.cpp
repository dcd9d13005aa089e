// The monsters that the modes' spawners make.
#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "game/Start.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/modes/chaosgate/ChaosGateData.h"
#include "sandbox/rooms/RoomServer.h"
#include "tests/ScopedChanges.h"

using namespace GameInformation;

namespace {

struct BareStage : ForestGenerator {  // a stage that only keeps the lists
    void OnCreated() override { forestGenerator = this; }
    void OnFirstFrame() override {}
    void OnFrame() override {}
    void OnDestroyed() override { forestGenerator = {}; }
};
FIELDS(BareStage, ForestGenerator)

struct SpawnTest : testing::Test {
    List<std::string> errors;
    LogWatcher before;
    Ref<EnemySpawn> spawn;

    void SetUp() override {
        before = SetLogWatcher([this](bool isError, std::string_view line) {
            if (isError) errors.Add(std::string(line));
            return isError;
        });
        GameStart::Prepare();
        CurMap = "Battle";
        monsterKinds = {{.name = "Genie", .level = 3, .health = 100, .defence = 10, .places = {{12, 15}, {}}},
                        {.name = "charon", .level = 4, .health = 200, .defence = 20, .places = {{18}, {9}}}};
        for (auto& kind : monsterKinds) {
            kind.speed = .03f;
            kind.walkTimescale = kind.attackTimescale = 1;
        }
        monsterCountsByWave = {{2, 1}, {0, 1}};
    }
    void TearDown() override {
        Loop::Reset();
        Templates::Clear();
        InitMonsterInfoList();
        forestType = ForestType::NONE;
        CurMap.clear();
        SetLogWatcher(before);
    }
    EnemySpawn_Base& Spawner(const char* kind, ForestType type) {
        forestType = type;
        Node::Create("Driver")->Add<BareStage>();
        spawn = Node::Create("Monsters")->Add<EnemySpawn>();
        spawn->m_pEnemySpawn = spawn->node->Add(kind).As<EnemySpawn_Base>();
        return *spawn->m_pEnemySpawn;
    }
    static auto& Field() { return GeneratorParent::forestGenerator->AllEnemyPool; }
    static EnemyControlEvent& Body(int i) { return *Field().at(std::size_t(i))->Child(0)->Get<EnemyControlEvent>(); }
};

TEST_F(SpawnTest, AWaveStandsInARowBeforeThePlayer) {
    auto& spawner = Spawner("EnemySpawn_Forest", ForestType::FOREST);
    spawner.SpawnMonster(0);
    spawner.SpawnMonster(1);
    spawner.SpawnMonster(2);
    ASSERT_EQ(Field().Count(), 4);
    EXPECT_EQ(GeneratorParent::forestGenerator->totalMonsterSpawn, 4);
    for (auto [i, name, x] :
         {std::tuple(0, "GdGenie", 12), {1, "GdGenie", 15}, {2, "Gdcharon", 18}, {3, "Gdcharon", 9}}) {
        EXPECT_EQ(Field()[i]->name, name);
        EXPECT_EQ(Field()[i]->Position().x, x);
    }
    EXPECT_EQ(Body(2).m_pEnemyInfo->tempEnemyHp, 200);
    EXPECT_EQ(errors, List<std::string>());
}

TEST_F(SpawnTest, SomeOfTheGatesAreEliteAndLuLuComesOnce) {
    auto& gate = ChaosGateData::Instance();
    gate = {};
    gate.m_nCycleLevel = 1;
    // Titan never comes: the other two kinds fill the first group, and later waves fill none.
    monsterKinds.Add({.name = "Titan"});
    monsterCountsByWave = {{3, 3, 2}, {1, 1, 1}, {2, 0, 0}};
    auto& spawner = Spawner("EnemySpawn_ChaosGate", ForestType::CHAOSGATE);
    struct {
        double roll, by;
        Color color;
        double hp, defence;
    } cases[] = {{80, 0, White, 100, 10},                // an ordinary monster
                 {83, 8, {.6f, 1, .6f, 1}, 800, 10},     // an elite with more health
                 {83.5, 0, White, 100, 10},              // between the ranges of two elites
                 {92.5, 8.7, {1, .6f, 1, 1}, 100, 870},  // an elite with more defence
                 {99.5, 0, {.4f, .4f, .4f, 1}, 100, 10}};
    for (auto& c : cases) {
        Chance::Next({c.roll, c.by});
        spawner.InstantiateMonster(monsterKinds[0], 0);
        Chance::Next({});
        EnemyControlEvent& monster = Body(Field().Count() - 1);
        EXPECT_EQ(monster.enemy->color, c.color) << c.roll;
        EXPECT_EQ(monster.m_pEnemyInfo->tempEnemyHp, c.hp) << c.roll;
        EXPECT_NEAR(monster.m_pEnemyInfo->tempEnemyDEF, c.defence, 1) << c.roll;
        EXPECT_NEAR(monster.enemyMoveSpeed, .03f * 1.3f, 1e-5f);
    }
    Defense = 20;
    MaxHp = 30;
    MonsterKind strong = monsterKinds[0];
    strong.attackMax = 7;
    Chance::Next({91.5, 9});
    spawner.InstantiateMonster(strong, 0);
    Chance::Next({});
    EXPECT_NEAR(Body(Field().Count() - 1).m_pEnemyInfo->tempMaxEnemyAttack, 20 + 30 / 3, 1e-4) << "a third of health";
    StageAvailable = 3000;
    Chance::Next({94.5, 9});
    Ref<Node> large = spawner.InstantiateMonster(monsterKinds[0], 0);
    Chance::Next({});
    Loop::Step();
    EXPECT_EQ(large->LocalScale().x, 2);
    StageAvailable = 0;

    // Two monsters of a group come, then a pause; then the next round begins, which is faster.
    int before = Field().Count();
    for (int i = 0; i < 4; i++) spawner.SpawnMonster(0);
    ASSERT_EQ(Field().Count(), before + 3);
    for (auto [i, name] : {std::pair(0, "GdGenie"), {1, "Gdcharon"}, {2, "GdGenie"}})
        EXPECT_EQ(Field()[before + i]->name, name);
    EXPECT_EQ(gate.m_nCycleLevel, 2);

    gate.m_bLuluSpawn = true;
    gate.m_nReachWave = 80;
    int lulus = 0;
    for (int i = 0; i < 40; i++) spawner.InstantiateMonster(monsterKinds[1], 0);
    for (int i = 0; i < Field().Count(); i++)
        if (Field()[i]->name.find("LULU") != std::string::npos) {
            lulus++;
            EXPECT_EQ(Body(i).m_pEnemyInfo->tempEnemyHp, 400);
        }
    EXPECT_EQ(lulus, 1);
    gate = {};
    EXPECT_EQ(errors, List<std::string>());
}

TEST_F(SpawnTest, EveryMonsterOfAServerComesThoughTheGameHasNoneOfThatName) {
    struct {
        const char *name, *seen, *sent;
    } cases[] = {{"Genie", "GdGenie", "Genie"},
                 {"Genie_12", "GdGenie", "Genie_12"},
                 {"Charon", "Gdcharon", "Charon"},
                 {"King flamberg_31", "GdKing Flamberg", "King flamberg_31"},
                 {"Nothing of the kind", "GdWillow", "Willow"}};
    auto& spawner = Spawner("EnemySpawn_Forest", ForestType::FOREST);
    std::string sent;
    auto make = RoomClient::Game().make;
    ScopedValue listens(RoomClient::Game().make, [&](const std::string& name) {
        sent = name;
        return make(name);
    });
    for (auto& one : cases) {
        monsterKinds[0].name = one.name;
        Ref<Node> monster = spawner.InstantiateMonster(monsterKinds[0], 0);
        EXPECT_EQ(monster ? monster->name : "nothing", one.seen);
        EXPECT_EQ(sent, one.sent) << "other games know it by the server's name";
    }
    EXPECT_EQ(errors, List<std::string>());
}

TEST_F(SpawnTest, TempleMonstersKeepTheirAreaInEveryGameAndComeBackAsHurt) {
    BossSkillDamagePerPlayerHp = {.3f, 0, 0};
    BossStunSkillDuration = {0, 2, 0};
    auto& spawner = Spawner("EnemySpawn_Temple", ForestType::TEMPLE);
    auto& stage = *GeneratorParent::forestGenerator;
    for (int i = 0; i < 2; i++) {
        Ref<Node> area = Node::Create("Area" + std::to_string(i));
        area->SetPosition({100.f * float(i), 0});
        stage.spawnPoints.Add(area->Add<CooperativeDungeonSpawnPoint>());
    }
    monsterCountsByWave = {{}, {}, {}, {1, 0}};
    monsterKinds[0].places = {{}, {}, {}, {7}};
    spawner.SpawnMonster(3);  // there are more waves than areas: the last area gets all the others
    ASSERT_EQ(Field().Count(), 1);
    auto check = [&](Ref<Node> monster) {
        const EnemyInfo& info = *monster->Child(0)->Get<EnemyInfo>();
        EXPECT_EQ(monster->Parent()->name, "Area1");
        EXPECT_EQ(monster->LocalPosition().x, 8);
        EXPECT_EQ(info.spawnData, stage.spawnPoints[1]);
        EXPECT_EQ(info.skillDamage[0].healthShare, .3f);
        EXPECT_EQ(info.skillDamage[1].stun, 2);
    };
    check(Field()[0]);

    // as another player's game makes it
    Ref<Node> copy = Here::Make("Genie", Field()[0]->Get<NetworkView>()->data, true);
    spawner.Enter(copy);
    check(copy);
    EXPECT_EQ(stage.spawnPoints[1]->monsters.Count(), 2);

    Body(0).m_pEnemyInfo->tempEnemyHp = 40;
    Body(1).m_pEnemyInfo->tempEnemyHp = -1;
    Body(0).Weaken(EnemyControlEvent::Defence, 0, .5, 10);
    ASSERT_EQ(Body(0).m_pEnemyInfo->tempEnemyDEF, 5);
    // The first monster becomes like a boss that has come back to life, stronger.
    Body(0).m_pEnemyInfo->OneSkill = true;
    Body(0).m_pEnemyInfo->InitMaxEnemyAttack = 70;
    List<EnemyStoreData> kept;
    for (auto& monster : Field()) kept.Add(EnemyStoreData::Of(monster));
    kept.Add({"Nobody", "", {}, {}});
    for (auto& monster : std::exchange(Field(), {})) Here::Remove(monster);
    Loop::Step();
    EnemyStoreData::RestoreAll(kept);
    ASSERT_EQ(Field().Count(), 2) << "one that cannot be made does not keep the others away";
    check(Field()[0]);
    EXPECT_EQ(Body(0).m_pEnemyInfo->tempEnemyHp, 40);
    EXPECT_EQ(Body(0).m_pEnemyInfo->origEnemyHp, 100);
    EXPECT_TRUE(Body(0).m_pEnemyInfo->OneSkill) << "who has risen once does not rise again";
    EXPECT_EQ(Body(0).m_pEnemyInfo->tempMaxEnemyAttack, 70) << "nor is it as weak as its kind";
    EXPECT_EQ(Body(0).m_pEnemyInfo->tempEnemyDEF, 10) << "weak for a while, not for good";
    EXPECT_FALSE(Field()[1]->IsActiveIgnoringParents()) << "who had fallen stays away";
    BossSkillDamagePerPlayerHp = BossStunSkillDuration = {};
}

TEST_F(SpawnTest, WhoIsCalledBackInTheTempleWhileItStillFallsStands) {
    auto& spawner = Spawner("EnemySpawn_Temple", ForestType::TEMPLE);
    auto& stage = *GeneratorParent::forestGenerator;
    stage.m_pCore = Mode::Now().core(stage);
    stage.spawnPoints.Add(Node::Create("Area")->Add<CooperativeDungeonSpawnPoint>());
    monsterNeedTokill = 20;
    spawner.SpawnMonster(1);
    Loop::Step();
    std::string known = Body(0).OriginalName;
    Body(0).m_pEnemyInfo->EnemyTakeDamage(1e6, 1, 0);
    ASSERT_EQ(stage.DieMonsterViewId.Count(), 1);
    Loop::Run(5);
    stage.spawnPoints[0]->RegenAll();
    Loop::Run(240);
    EXPECT_TRUE(Field()[0]->IsActiveIgnoringParents());
    EXPECT_FALSE(Body(0).Dead());
    EXPECT_TRUE(stage.DieMonsterViewId.empty()) << "or it drops dead for everybody else";
    EXPECT_EQ(Body(0).OriginalName, known) << "its sounds are named by it";
    monsterNeedTokill = 0;
}

TEST_F(SpawnTest, WhoDoesNotLeadBringsCompanionsIntoTheDailyDungeonToo) {
    sandbox::RoomServerCore core;
    RoomClient leader;
    for (auto* client : {&leader, &RoomClient::Game()}) {
        client->SetTransportMaker(sandbox::LocalTransportMaker(core));
        client->Connect("0.1");
        client->Poll();
        client->JoinOrCreate("stage", {});
        client->Poll();
    }
    Here::room = "stage";
    PartyLink::partyState = PartyState::MEMBER;
    Spawner("EnemySpawn_DailyDungeon", ForestType::DAILYDUNGEON);
    auto& stage = *GeneratorParent::forestGenerator;
    stage.m_pCore = Mode::Now().core(stage);
    auto fox = Shared<PetItem>::New();
    fox->petName = "Hearth Fox";
    fox->petType = "Fighter";
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    auto before = std::exchange(team, {{0, PetEquipmentSlotData::SlotStatus::EQUIPPED, 0, fox}});
    stage.MonsterSpawnWave();
    EXPECT_EQ(Pet_ControlEvent::AllOnField().Count(), 1) << "one, however many monsters come";
    EXPECT_TRUE(Field().empty()) << "monsters are the leader's";
    team = before;
    Here::room.clear();
    PartyLink::partyState = PartyState::NONE;
    RoomClient::Game().ResetConnection();
    RoomClient::Game().SetTransportMaker(MakeUdpTransport);
    EXPECT_EQ(errors, List<std::string>());
}

TEST_F(SpawnTest, ARaidsBossHasAHundredBars) {
    forestType = ForestType::BATTLETOWER;
    auto& spawner = Spawner(Mode::Now().spawnerClass, forestType);
    auto& stage = *GeneratorParent::forestGenerator;
    Ref<Node> panel = Node::Create("Top"), untouched = Node::Create("Bar", panel), bar = Node::Create("Bar", panel);
    for (const char* part : {"Frame", "1", "2", "3"})
        for (auto& owner : {untouched, bar}) Node::Create(part, owner)->Add<Image>();
    stage.BossRaidListText = Node::Create("Left")->Add<Text>();
    spawner.SpawnMonster(0);
    ASSERT_EQ(Field().Count(), 1);
    EnemyInfo& info = *Body(0).m_pEnemyInfo;
    EXPECT_GT(info.tempEnemyHp, 1e6);
    info.tempEnemyHp = info.origEnemyHp = 3000007;  // not exactly a hundred times its hundredth
    untouched->Add("RaidBar");
    Loop::Run(2);
    EXPECT_EQ(untouched->Find("3")->Get<Image>()->FillAmount(), 1);
    untouched->Destroy();
    info.tempEnemyHp = info.origEnemyHp * .5;  // a player who joins late sees the health that is left
    bar->Add("RaidBar");
    auto shows = [&](const char* left) {
        return Loop::RunUntil([&] { return stage.BossRaidListText->text == left; }, 20);
    };
    Loop::Run(2);
    EXPECT_EQ(stage.BossRaidListText->text, "x49");
    info.tempEnemyHp = info.origEnemyHp * .475;
    EXPECT_TRUE(shows("x47")) << stage.BossRaidListText->text;
    info.tempEnemyHp = info.origEnemyHp * .055;
    Loop::Run(120);
    EXPECT_EQ(stage.BossRaidListText->text, "x5") << "it follows the health of a weak boss, too";
    info.tempEnemyHp = 0;
    Loop::Run(2);
    EXPECT_EQ(stage.BossRaidListText->text, "x0");
    EXPECT_FALSE(panel->IsActiveIgnoringParents());
}

}  // namespace
