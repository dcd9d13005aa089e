#include "game/core/state/Stage.h"

#include "engine/core/Time.h"
#include "engine/data/Bundle.h"
#include "engine/data/Files.h"
#include "engine/net/Http.h"
#include "game/core/older/MonsterData.h"
#include "game/core/records/ArenaStaticData.h"
#include "game/core/records/DailyDungeonData.h"
#include "game/core/records/RoomRecords.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/stage/GameManager.h"
#include "game/core/stage/MonsterRequests.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Towers.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Dungeons.h"
#include "game/flow/Ways.h"
#include "sandbox/flow/Players.h"
#include "tests/World.h"

using namespace GameInformation;
using Counts = List<List<int>>;

struct Stages : World {
    void SetUp() override {
        World::SetUp();
        Scenes::SetBuilder([](const std::string&) {});
        Loop::Run(2);
        servers.store.Put("known", sandbox::Session{"somebody"});
        sandbox::Account account{.id = "somebody", .uuid = "known"};
        sandbox::Players::Save(servers.store, account);
        sandbox::Players::Save(servers.store, account, {.name = "Jo", .gems = 70});
        userUniqueID = "known";
        FinishGuide(true);
    }
    void TearDown() override {
        Http::SetLocalAnswerer({});
        FinishGuide(false);
        forestType = ForestType::NONE;
        InitMonsterInfoList();  // otherwise the next fight would load the art of these monsters
        World::TearDown();
    }
    static void FinishGuide(bool done) { Tutorial_ID = done ? completedTutorialId : 0; }
    bool Load(ForestType type, int stage = 0) {
        forestType = type;
        auto task = CoroutineHandler::Instance()->RunCoroutine(LoadSpawnMonsterDetails(stage));
        Hands::WaitFor("the monsters", [&] { return !task.Running(); });
        return task.Ended();
    }
    void AnswerOnce(const char* script, const std::string& body) {
        servers.game.injectedFaults.push_back({.path = script, .body = body});
    }
    // An answer with two kinds of monsters.
    static std::string Told(const std::string& root, const std::string& waves) {
        return "{\"" + root + R"(": {"retCode": 1, "Monster_Name": ["Ant", "Bee"], "Monster_Level": [3, "x"],
            "Monster_HP": "1e3,20.5", "Monster_AttackMIN": [5, 6], "Monster_AttackMAX": [7, 8], "Monster_DEF": [9, 10],
            "Monster_CritRate": [11, 12], "Monster_CritDamage": [2, 1.25], "Monster_MovementSpeed": [0.03, 0.04],
            "MS_TimeScale": [0.5, 0.6], "ASPD_TimeScale": [0.9, 1], "Last_Wave": "0,1", "Event_Points": "10+20",
            "Bonus_Exp": [30, 40], "Postion": "15,35/0+0/10,20,30", "Wave_Info": ")" +
               waves + "\"}}";
    }
};

TEST_F(Stages, TheGuidesStageNeedsNoServer) {
    FinishGuide(false);
    ASSERT_TRUE(Load(ForestType::FOREST));
    ASSERT_EQ(monsterKinds.Count(), 1);
    EXPECT_EQ(monsterKinds[0].name, "Willow");
    EXPECT_EQ(monsterKinds[0].places[1], (List<int>{15, 35, 55}));
    EXPECT_EQ(monsterCountsByWave, (Counts{{2}, {3}}));
    EXPECT_EQ(monsterNeedTokill, 5);
    EXPECT_TRUE(servers.game.asked.empty());
}

TEST_F(Stages, AStageIsLaidOutByKindAndWave) {
    AnswerOnce("renew_midSpawn_Monster", Told("monsterlist", "2,1+0,3"));
    ASSERT_TRUE(Load(ForestType::FOREST));
    ASSERT_EQ(monsterKinds.Count(), 2);
    // Older versions of the game find each of these values by its index and type.
    EXPECT_TRUE(monsterKinds[0].Data() == (Values{3, 1e3, 5., 7., 9., 11, 2, .03f, .5f, .9f, 0, 10, 30}));
    const MonsterKind& bee = monsterKinds[1];
    EXPECT_EQ(bee.name, "Bee");
    EXPECT_EQ(bee.level, 0) << "\"x\" is no number";
    EXPECT_EQ(bee.criticalDamage, 0) << "nor is 1.25 a whole one";
    EXPECT_EQ(bee.health, 20.5);
    EXPECT_EQ(bee.places, (Counts{{0}, {10, 20, 30}}));
    EXPECT_EQ(monsterCountsByWave, (Counts{{2, 1}, {0, 3}}));
    EXPECT_EQ(monsterNeedTokill, 6);
}

TEST_F(Stages, EachWayToFightHasItsMonsters) {
    DailyDungeonData::Instance().selectDay = 2;
    equipmentDungeonId = 3;
    DespairTowerCurStage = 1;
    curCooperativeDungeonData.id = 1;
    CurrentOccHasNoPlayer = true;
    struct {
        ForestType type;
        int stage, kinds, toKill;
    } cases[] = {{ForestType::FOREST, 0, 3, 9},       {ForestType::FOREST, 14, 4, 8},
                 {ForestType::FOREST, 3524, 4, 8},    {ForestType::CHAOSGATE, 0, 5, 100028},
                 {ForestType::DAILYDUNGEON, 0, 1, 3}, {ForestType::TEMPLE, 0, 7, 21},
                 {ForestType::EQUIPMENT, 0, 1, 1},    {ForestType::DESPAIRTOWER, 0, 1, 1}};
    for (auto& c : cases) {
        SCOPED_TRACE(int(c.type));
        ASSERT_TRUE(Load(c.type, c.stage));
        EXPECT_EQ(monsterKinds.Count(), c.kinds);
        EXPECT_EQ(monsterNeedTokill, c.toKill);
        constexpr std::size_t defence = 4, isLast = 10, experience = 12;  // columns that are 0 for some monsters
        for (auto& kind : monsterKinds)
            for (std::size_t i = 0; i < MonsterKind::numbers; i++)
                if (i != defence && i != isLast && (i != experience || c.type == ForestType::FOREST))
                    EXPECT_GT(AsNumber(kind.Data()[i]), 0) << kind.name << "'s number " << i;
    }
    constexpr int bossStage = 44;
    Load(ForestType::FOREST, bossStage);  // the panel before a stage promises the same monsters
    List<std::string> promised, come;
    auto bundle = Bundle::Open(Files::ContentFolder() + "/../build/bundles/jsonbundle");
    JSONNode table = JSONNode::Parse(bundle->Read(*bundle->Find("StageMonster", "text")));
    for (int i = 0; i < table.Count(); i++)
        if (table[i]["stage"].AsInt() == bossStage + 1) promised.Add(table[i]["monster"].AsText());
    for (auto& kind : monsterKinds) come.Add(kind.name);
    EXPECT_EQ(promised, come);
    Load(ForestType::TEMPLE);
    EXPECT_EQ(BossSkillDamagePerPlayerHp, (std::array{.3f, .5f, 1.f}));
    EXPECT_EQ(BossStunSkillDuration, (std::array{0.f, 2.f, 0.f}));

    CurrentOccHasNoPlayer = false;  // a player holds the stage; the data came as a text within a text
    CurrentOccStageUserInfo = R"({\"BasicInfo\": {\"Monster_Name\": \"OccupationPlayer\", \"Monster_MovementSpeed\": 2,
        \"HP\": \"1500\", \"MS_TimeScale\": 1, \"ASPD_TimeScale\": 1, \"Points\": 1, \"Bonus_Exp\": 0,
        \"isMale\": true}})";
    AnswerOnce("occupationUseItemAndMonsterInfo", R"({"occupationUseItemAndMonsterInfo": {"retCode": 1, "dia": 70}})");
    ASSERT_TRUE(Load(ForestType::OCCUPATION, 5));
    ASSERT_EQ(monsterKinds.Count(), 1);
    EXPECT_EQ(monsterKinds[0].name, "OccupationPlayer");
    EXPECT_EQ(monsterKinds[0].health, 1500);
    EXPECT_EQ(monsterKinds[0].speed, .3f);
    EXPECT_EQ(monsterCountsByWave, (Counts{{1}}));
    EXPECT_TRUE(CurrentOccPlayerisMale);
    EXPECT_EQ(PlayerGem(), 70);
}

TEST_F(Stages, WithoutMonstersNobodyGoesThere) {
    ASSERT_TRUE(Load(ForestType::FOREST));
    for (const char* answer : {R"({"monsterlist": {"retCode": -10}})", R"({"monsterlist": {"retCode": 1}})"}) {
        AnswerOnce("renew_midSpawn_Monster", answer);
        EXPECT_FALSE(Load(ForestType::FOREST)) << answer;
    }
    AnswerOnce("renew_midSpawn_Monster", Told("monsterlist", "2,1+0"));
    EXPECT_FALSE(Load(ForestType::FOREST)) << "a wave without a number for each kind";
    EXPECT_EQ(errors.Count(), 3);
    errors.clear();
}

TEST_F(World, AStageWithoutMonstersLeadsBackToTheVillage) {
    Hands::SignInAsGuest();
    Hands::MakeCharacter("Marigold");
    Hands::WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
    Stages::FinishGuide(true);
    servers.game.injectedFaults.push_back(
        {.path = "renew_midSpawn_Monster", .body = R"({"monsterlist": {"retCode": -10}})"});
    Ways::To("Forest", ForestType::FOREST);
    Hands::WaitForScene("LoadingScreen");
    Hands::WaitForScene("Lobby");
    EXPECT_EQ(errors.Count(), 1);
    errors.clear();
    Stages::FinishGuide(false);
}

// --- What all fights share

TEST_F(Stages, SingleMonstersDifferFromTheRest) {
    auto manager = GameManager::Instance();
    EXPECT_EQ(manager->GetAddDistance("Titan"), 2.5f);
    EXPECT_EQ(manager->GetAddDistance("titan"), 0);
    EXPECT_EQ(manager->GetAddY("Red stingray"), 1.2f);
    EXPECT_TRUE(manager->GetExplosionMonster("Volcan", "Skill"));
    EXPECT_FALSE(manager->GetExplosionMonster("Volcan", "Attack2"));
    EXPECT_TRUE(manager->GetDiagonalMonster("Horus", "Attack1"));
    EXPECT_FALSE(manager->GetDiagonalMonster("Volcan", "Attack1"));
    EXPECT_EQ(manager->GetMonsterDetail()["MonsterSound"]["Titan"].Count(), 8);
}

TEST_F(Stages, APressHoldsOthersOffForAMoment) {
    Time::scale = 0;  // the pause after a press must also end while the game stands still
    GameManager::Instance()->ClickCoolTime();
    EXPECT_GT(GameManager::g_fClickCoolTime, 0);
    Loop::Run(5);
    EXPECT_GT(GameManager::g_fClickCoolTime, 0);
    Loop::Run(3);
    EXPECT_EQ(GameManager::g_fClickCoolTime, 0);
    GameManager::Instance()->ClickCoolTime();
    GameManager::Instance()->node->SetActive(false);  // this stops its task
    EXPECT_EQ(GameManager::g_fClickCoolTime, 0);
    GameManager::Instance()->node->SetActive(true);
    Time::scale = 1;
    GameManager::Instance()->ClickCoolTime();
    GameManager::Instance()->StopAllTasks();  // its task can also be stopped while it stays active
    EXPECT_EQ(GameManager::g_fClickCoolTime, 0);

    int calls = 0;
    auto runner = CoroutineHandler::Instance();
    runner->RunCoroutine(GameManager::waitThenCallback(
        .05f, [&] { calls++; }, [&] { return calls < 3; }));
    runner->RunCoroutine(GameManager::waitThenCallback(
        0, [&] { calls = 100; }, [] { return false; }));
    Loop::Run(60);
    EXPECT_EQ(calls, 3);
}

TEST_F(Stages, OnlyWholeRecordsOfOthersAreTaken) {
    Value bytes = GameManager::ObjectToByte(PetStat{12.5, true, 30});
    PetStat pet;
    ASSERT_TRUE(GameManager::ByteToObject(bytes, pet));
    EXPECT_EQ(pet.Fields(), std::tuple(12.5, true, 30));
    EnemyStat enemy{.ImageCount = 4};
    EXPECT_FALSE(GameManager::ByteToObject(bytes, enemy));
    EXPECT_FALSE(GameManager::ByteToObject(std::vector<std::uint8_t>(), enemy));
    EXPECT_EQ(enemy.ImageCount, 4);
    EXPECT_EQ(errors.Count(), 2);
    errors.clear();
}

TEST_F(Stages, TheLastLevelHasNoNextOne) {
    for (auto [level, shown] : {std::pair(1, 1), {499, 499}, {500, 499}}) {
        PlayerLevel = level;
        EXPECT_EQ(GameManager::GetPlayerLevel(), shown);
    }
}

TEST_F(Stages, MonsterTablesComeFromTheirOwnAddresses) {
    const std::map<std::string, std::string> tables = {
        {"/names", "Ant,,Bee"}, {"/levels", "3,none,5"}, {"/speed", "slow,fast"}};
    Http::SetLocalAnswerer([&](const HttpRequest& request, HttpAnswer& answer) {
        auto table = tables.find(request.url.substr(request.url.rfind('/')));
        answer = table == tables.end() ? HttpAnswer{404, "not found", ""} : HttpAnswer{200, "", table->second};
        return true;
    });
    auto holder = Node::Create("Tables");
    holder->SetActive(false);
    auto handler = holder->Add<MonsterDataHandler>();
    handler->MONSTER_NAME_URL_STRING = "http://tables/names";
    handler->MONSTER_LEVEL_URL_STRING = "http://tables/levels";
    handler->MONSTER_ATTACK_TRAIT_URL_STRING = handler->MONSTER_HP_TRAIT_URL_STRING = "http://tables/gone";
    handler->MONSTER_SPEED_TRAIT_URL_STRING = "http://tables/speed";
    holder->SetActive(true);
    auto& monsters = MonsterData::Instance();
    Hands::WaitFor("the tables", [&] { return !monsters.MonsterSpeedTraitDic.Empty(); });
    EXPECT_EQ(monsters.MonsterLevelDic["Bee"], 5);
    EXPECT_EQ(monsters.MonsterSpeedTraitDic["Bee"], "fast");
    EXPECT_TRUE(monsters.MonsterAttackTraitDic.Empty());
}
