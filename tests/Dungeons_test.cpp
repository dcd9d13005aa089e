// Dungeons, towers and the arena: from their panel in the village to the server's reward.
#include "game/core/tables/Dungeons.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Input.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/ArenaStaticData.h"
#include "game/core/records/DailyDungeonData.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Towers.h"
#include "game/flow/Ways.h"
#include "game/modes/chaosgate/ChaosGate.h"
#include "game/modes/chaosgate/ChaosGateData.h"
#include "game/net/ServerFunction.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/items/Belongings.h"
#include "tests/Playing.h"

using namespace GameInformation;

struct Dungeons : Playing {
    void Enter(ForestType type) {
        const char* scene = type == ForestType::TEMPLE ? "CooperativeForest" : "Forest";
        Ways::To(scene, type);
        Hands::WaitForScene("LoadingScreen");
        Hands::WaitForScene(scene);
        Hands::WaitForWave();
        CurHp = MaxHp = 1e7;
    }
    static ForestGenerator& Driver() { return *GeneratorParent::forestGenerator; }
    static void KillAllMonsters() {
        for (auto& root : List<Ref<Node>>(Driver().AllEnemyPool))
            if (auto info = root ? root->Child(0)->Get<EnemyInfo>() : Ref<EnemyInfo>())
                info->EnemyTakeDamage(1e9, 1, 0);
    }
    static void SendCompanionsAway() {  // so that monsters reach the castle
        while (auto companion = Node::FindTagged("Pet")) companion->DestroyNow();
    }
    static void Win(const char* result) {
        Hands::WaitForScene("Forest");
        Hands::WaitForWave();
        CurHp = MaxHp = 1e7;
        Loop::Run(240);  // the fight lasts some seconds, as a player's does
        for (int i = 0; i < 60 && !Driver().isIncreaseExp; i++) {
            KillAllMonsters();
            Loop::Run(60);
        }
        Hands::WaitToSee(result);
    }
    static void Home() {
        Hands::Tap("confirmButton");
        Hands::WaitForScene("Lobby");
        Hands::WaitFor("the village",
                       [] { return Node::FindTagged("Player") && !Node::FindActive("LoadingWindowPanel"); });
    }
};

TEST_F(Dungeons, TheGateIsDefendedUntilTheCastleFalls) {
    PlayAs("rich");
    Hands::Tap("Dungeons");
    Hands::Tap("DungeonSelectPanel/chaosgate");
    Hands::Tap("ChaosGateStartPanel/Start");
    Hands::WaitForScene("Forest");
    for (auto& kind : monsterKinds) kind.name = "Stranger_12";  // other servers have monsters without a figure here
    Hands::WaitForWave();
    CurHp = MaxHp = 1e7;
    EXPECT_FALSE(Node::FindActive("SetSpeed")) << "points are won at one speed";
    auto& run = ChaosGateData::Instance();
    for (int i = 0; i < 60 && run.m_nCurChaosKill < 30; i++) {
        KillAllMonsters();
        Loop::Run(60);
    }
    EXPECT_GE(run.m_nChaosGatePoint, 30) << "each is worth a point";
    auto castle = ChaosGateCastle::Instance();
    ASSERT_TRUE(castle);
    SendCompanionsAway();
    std::int64_t gold = playerGold;
    auto& notice = TopNotificationManager::Instance()->topNotificationPanel->message;
    List<std::string> told;
    Hands::WaitFor("the monsters at the castle", [&] {
        if (notice->node->Active() && !told.Contains(notice->text)) {
            told.Add(notice->text);
            EXPECT_NEAR(castle->GetCastleHpRate(castle->m_nHP), told.Count() == 1 ? 60 : 20, 10);
        }
        return castle->m_nHP < 1;
    });
    EXPECT_EQ(told, (List<std::string>{"The castle is down to 60%!", "The castle is down to 20%!"}));
    auto stage = GeneratorParent::forestGenerator;
    Hands::WaitFor("the end", [&] { return stage->isIncreaseExp; });
    int drunk = stage->Hp_UsedCount;
    AutoHPPotionIsOn = true;
    AutoHPPotionValue = .5f;
    CurHp = .1 * MaxHp;
    Hands::WaitToSee("ChaosGateClearPanel");
    EXPECT_EQ(stage->Hp_UsedCount, drunk) << "it is over";
    AutoHPPotionIsOn = false;
    EXPECT_FALSE(notice->node->Active()) << "the result can be read";
    Hands::WaitFor("what it was worth", [&] { return playerGold > gold; });
    auto fallen = Node::FindActive("ChaosGateClearPanel/Kind1/Name");
    EXPECT_EQ(fallen ? fallen->Get<Text>()->text : "nobody", "Stranger");
    Home();
    Hands::Tap("Dungeons");
    Hands::Tap("DungeonSelectPanel/chaosgate");
    Hands::WaitToSee("ChaosGateStartPanel");
    EXPECT_EQ(Node::FindActive("m_pPoint")->Get<Text>()->text, std::to_string(run.m_nChaosGatePoint));
}

TEST_F(Dungeons, AGateThatIsPaidForBeginsAgainUntilItIsStopped) {
    PlayAs("rich");
    int diamonds = playerGem;
    Hands::patience = 300;  // it takes long until monsters reach the castle
    auto lose = [](const char* start, bool isRepeated) {
        if (*start) {
            Hands::Tap("Dungeons");
            Hands::Tap("DungeonSelectPanel/chaosgate");
            Hands::Tap(start);
        }
        Hands::WaitForScene("Forest");
        Hands::WaitForWave();
        Hands::Tap("ForestHUDPanel/Pause");
        Hands::Tap("PausePanel/Leave");
        const std::string question = Node::FindActive("PausePanel/Notice/Paper/NoticeText")->Get<Text>()->text;
        EXPECT_EQ(question.ends_with("the auto repeat you paid for."), isRepeated) << question;
        Hands::Tap("PausePanel/Stay");
        Hands::Tap("PausePanel/Resume");
        CurHp = MaxHp = 1e7;
        SetisAutoPlay(false);
        SendCompanionsAway();
        ChaosGateCastle::Instance()->CASTLE_DAMAGE = ChaosGateCastle::Instance()->CASTLE_MAX_HP;
        Hands::WaitToSee("ChaosGateClearPanel");
    };
    lose("ChaosGateStartPanel/Infinity", true);
    Hands::WaitFor("the next run", [] { return !Node::FindActive("ChaosGateClearPanel"); });
    lose("", true);
    Hands::Tap("ChaosGateClearPanel/Stop");
    Loop::Run(500);
    Hands::Tap("ChaosGateClearPanel/Bag");
    Hands::WaitToSee("InventorySystemPanel");
    UIScreenManager::Instance()->GetActiveScreen("InventorySystemPanel")->OnBack();
    Home();
    EXPECT_EQ(playerGem, diamonds - 30);
    lose("ChaosGateStartPanel/Start", false);
    Loop::Run(500);
    Home();
    EXPECT_EQ(playerGem, diamonds - 30);
}

TEST_F(Dungeons, WhoMayNotEnterTheChaosGateIsTakenHome) {
    PlayAs("newcomer");
    Refuse("renew_ChaosGateStart", "chaosgateStart", -145);
    StageAvailable = 3000;
    Ways::To("Forest", ForestType::CHAOSGATE);
    Hands::WaitForScene("Forest");
    Hands::Tap("OkayButton");
    Hands::WaitForScene("Lobby");
    EXPECT_EQ(ChaosGateData::Instance().m_nCurChaosKill, 0);
}

TEST_F(Dungeons, OnAutoNobodyStaysInATemplesRoomThatIsWon) {
    PlayAs("rich");
    curCooperativeDungeonData.id = 1;
    curCooperativeDungeonData.monsterRegenTime = TimeSpan::FromSeconds(1);
    curCooperativeDungeonData.limitedTime = TimeSpan::FromSeconds(600);
    Enter(ForestType::TEMPLE);
    Hands::WaitFor("the start", [] { return !Driver().IsWaitingToStart(); });
    auto& rooms = Driver().spawnPoints;
    for (auto& one : rooms[0]->monsters) one.monster->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e9, 1, 0);
    Hands::WaitFor("their return", [&] { return rooms[0]->alreadyDeath; });
    int left = monsterNeedTokill;
    CurHp = MaxHp = 1e9;
    SetisAutoPlay(true);
    EXPECT_TRUE(Loop::RunUntil([&] { return monsterNeedTokill < left; }, 60)) << "their deaths count no more";
    SetisAutoPlay(false);
}

TEST_F(Dungeons, TheTempleOpensRoomByRoom) {
    PlayAs("newcomer");
    curCooperativeDungeonData.id = 1;
    curCooperativeDungeonData.monsterRegenTime = curCooperativeDungeonData.playerRespawnTime = TimeSpan::FromSeconds(2);
    curCooperativeDungeonData.limitedTime = TimeSpan::FromSeconds(600);
    Enter(ForestType::TEMPLE);
    Hands::WaitFor("the start", [] { return !Driver().IsWaitingToStart(); });
    auto& rooms = Driver().spawnPoints;
    ASSERT_EQ(rooms.Count(), 3);
    EXPECT_EQ(Driver().AllEnemyPool.Count(), monsterNeedTokill) << "all are there from the start";
    auto player = PlayerController::playerController();
    float y = player->parent->Position().y;
    Input::Press("Up", 20);
    EXPECT_GT(player->parent->Position().y, y) << "one walks up and down";
    auto fell = [&](Ref<CooperativeDungeonSpawnPoint> room) {
        for (auto& resident : room->monsters) resident.monster->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e9, 1, 0);
        Loop::Run(240);
    };
    float home = player->parent->Position().x;
    Loop::Run(120);
    for (auto& guard : rooms[2]->monsters)
        EXPECT_EQ(guard.monster->LocalPosition().x, guard.home.x) << "they wait in their room";
    Ref<Node> closed = rooms[0]->limitedArea;
    player->parent->SetPosition({closed->Position().x - 3, player->parent->Position().y, 0});
    player->ChangeFlipX(true);
    auto& skill = *SkillsDataHandler::Instance().EquippedSkillsSlotList[0].skillItemData;
    skill.skillName = "Charge";
    skill.skillStatus = SkillsItem::SkillStatus::EQUIPPED;
    CurMp = MaxMp = 1e6f;
    player->controllerScreen->DoSkill("Charge", 0);
    Loop::Run(180);
    EXPECT_LT(player->parent->Position().x, closed->Position().x) << "no skill leads through a closed way";
    float middle = Camera::Main()->node->Position().x;
    EXPECT_LT(player->parent->Position().x, middle + 5) << "nobody fights behind the buttons";
    int all = monsterNeedTokill;
    fell(rooms[0]);
    EXPECT_LT(monsterNeedTokill, all);
    EXPECT_FALSE(rooms[0]->limitedArea->Active()) << "the way on";
    EXPECT_TRUE(rooms[1]->limitedArea->Active());

    auto enterTheLast = [&] {
        player->parent->SetPosition({rooms[2]->node->Position().x, player->parent->Position().y, 0});
        Loop::Run(120);
        EXPECT_EQ(templeStageIndex, 2) << "the camera comes along";
    };
    enterTheLast();
    CurHp = 0;
    PlayerControlEvent::playerControlEvent()->Die(false, true);
    Hands::WaitFor("standing again", [] { return CurHp > 0; });
    EXPECT_NEAR(player->parent->Position().x, home, 5) << "where the way begins, and the camera looks";
    Loop::Run(120);
    EXPECT_FALSE(rooms[2]->closePlayerList.Contains(player->parent)) << "nobody there waits for him";
    CurHp = MaxHp = 1e9;
    enterTheLast();

    CurHp = MaxHp;
    fell(rooms[1]);
    fell(rooms[2]);
    EXPECT_TRUE(Driver().isIncreaseExp);
    EXPECT_EQ(Time::scale, 1) << "only the last one falls slowly";
    for (auto& resident : rooms[2]->monsters)
        if (Ref<Node> body = resident.monster->Child(0); resident.monster->IsActiveIgnoringParents())
            EXPECT_TRUE(body->Get<EnemyControlEvent>()->enemy->IsPlaying("Dying")) << body->name << " stands up again";
}

TEST_F(Dungeons, BetweenTwoWallsNobodyRunsOutOfThePicture) {
    PlayAs("rich");
    DailyDungeonData::Instance().selectDay = 1;
    Enter(ForestType::DAILYDUNGEON);
    Driver().AllEnemyPool.at(0)->Child(0)->Get<EnemyInfo>()->tempEnemyHp = 1e18;
    EXPECT_EQ(Pet_ControlEvent::AllOnField().Count(), 4);
    for (auto [way, back] : {std::pair("Left", "Right"), {"Right", "Left"}}) {
        Input::Press(way, 300);
        Input::Press(back, 3);  // the character turns round
        Loop::Run(300);
        float x = PlayerController::playerController()->parent->Position().x;
        EXPECT_TRUE(BattleField::IsOnScreen(x)) << way;
        EXPECT_NEAR(x, Camera::Main()->node->Position().x, 8) << "nobody fights behind stick and buttons";
        // A companion that shoots may stay out of the picture while its target does.
        for (auto* companion : Pet_ControlEvent::AllOnField()) {
            auto isSeen = [&] { return BattleField::IsOnScreen(companion->node->Position().x); };
            EXPECT_TRUE(Loop::RunUntil(isSeen, 20)) << companion->OriginalName << " " << way;
        }
    }
}

TEST_F(Dungeons, TheDaysOneIsEnteredFromTheVillageAndOnceMoreForATicket) {
    constexpr int ticket = 731;
    PlayAs("rich");
    auto tickets = [&] { return sandbox::Belongings::Of(servers.store, Character()).OwnedCount(ticket); };
    int before = tickets();
    Hands::Tap("Dungeons");
    Hands::Tap("DungeonSelectPanel/event_daily");
    Hands::Tap("DailyDungeonStartPanel/Difficulty1");
    Hands::Tap("DailyDungeonStartPanel/Start");
    Win("DailyDungeonClearPanel");
    EXPECT_EQ(tickets(), before) << "the first one is free";
    EXPECT_TRUE(Node::FindActive("DailyDungeonClearPanel/tile(Clone)")) << "what it was worth";
    Hands::Tap("replayButton");
    Hands::Tap("YesButton");
    Hands::WaitFor("the fight to end", [] { return !Node::FindActive("DailyDungeonClearPanel"); });
    auto character = Character();
    auto own = sandbox::Belongings::Of(servers.store, character);
    EXPECT_EQ(own.OwnedCount(ticket), before - 1);
    // so that the reward finds no room
    own.materials.clear();
    own.Places(sandbox::MaterialBag) = 0;
    own.Save(servers.store, character);
    Win("DailyDungeonClearPanel");
    Hands::WaitToSee("DynamicYesPopUpPanel");
    EXPECT_EQ(tickets(), 1) << "the entry is back";
    UIScreenManager::Instance()->ForceHide("DynamicYesPopUpPanel");
    int stamina = PlayerStamina;
    constexpr double aDay = 86'400;
    DateTime::SetClock([later = DateTime::Now().AddSeconds(aDay), since = Time::RealSecondsSinceStart()] {
        return later.AddSeconds(Time::RealSecondsSinceStart() - since);
    });
    // The game of a party's member calls this when the leader starts the dungeon again.
    UIScreenManager::Instance()->CallScreen("DailyDungeonClearPanel", "PartyReplay");
    Hands::WaitFor("the fight that stamina pays", [] { return !Node::FindActive("DailyDungeonClearPanel"); });
    EXPECT_LT(PlayerStamina, stamina);
    EXPECT_EQ(tickets(), 1);
    Win("DailyDungeonClearPanel");
    Hands::WaitToSee("DynamicYesPopUpPanel");
    EXPECT_GE(Character().stamina, stamina) << "that is back, too, though another day's dungeon is open now";
    DateTime::SetClock({});
    UIScreenManager::Instance()->ForceHide("DynamicYesPopUpPanel");
    Home();
}

TEST_F(Dungeons, ANewDayOpensTheDaysOneForWhoHasNoTicket) {
    PlayAs("rich");
    auto own = sandbox::Belongings::Of(servers.store, Character());
    own.materials.clear();
    own.Save(servers.store, Character());
    auto counters = sandbox::Counters::Of(servers.store, Character());
    counters["today/daily"] = 1;
    counters.Save(servers.store, Character());
    Hands::Tap("Dungeons");
    Hands::Tap("DungeonSelectPanel/event_daily");
    Hands::WaitFor("none to be left", [] { return DailyFreeCount < 1 && DailyTicketCount < 1; });
    DateTime::SetClock([midnight = DateTime::Now().Date().AddDays(1), since = Time::RealSecondsSinceStart()] {
        return midnight.AddSeconds(Time::RealSecondsSinceStart() - since);
    });
    Hands::Tap("DailyDungeonStartPanel/Start");
    Hands::WaitForScene("Forest");
    Hands::WaitForWave();
}

TEST_F(Dungeons, TheArmouryIsLeftWithAPieceForOneKeyThoughAnswersAreLost) {
    constexpr int key = 733;
    PlayAs("rich");
    auto own = [&] { return sandbox::Belongings::Of(servers.store, Character()); };
    auto before = own();
    servers.game.injectedFaults = {{"equipmentDungeonUseItem", sandbox::Fault::CutShort},
                                   {"equipmentDungeonReward", sandbox::Fault::CutShort}};
    Hands::Tap("Dungeons");
    Hands::Tap("DungeonSelectPanel/armoury");
    Hands::Tap("EquipmentDungeonStartPanel/Difficulty0");
    Hands::Tap("EquipmentDungeonStartPanel/Start");
    Hands::WaitForScene("Forest");
    Hands::WaitForWave();
    Driver().GameOver();
    Hands::WaitToSee("GameOverPanel");
    Win("EquipmentDungeonClearPanel");
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("GameOverPanel")) << "it would lie under the results";
    EXPECT_EQ(own().pieces.size(), before.pieces.size() + 1);
    EXPECT_EQ(own().OwnedCount(key), before.OwnedCount(key) - 1);
    Hands::WaitFor("its card", [] { return Node::FindActive("Card0") || Node::FindActive("Card1"); });
    Hands::Tap(Node::FindActive("Card0") ? "Card0" : "Card1");
    Home();
}

TEST_F(Dungeons, WhoIsTooWeakForTheArmouryIsAskedBeforeAKeyGoes) {
    constexpr int key = 733;
    PlayAs("rich");
    auto keys = [&] { return sandbox::Belongings::Of(servers.store, Character()).OwnedCount(key); };
    int before = keys();
    PlayerLevel = 15;
    Hands::Tap("Dungeons");
    Hands::Tap("DungeonSelectPanel/armoury");
    Hands::Tap("EquipmentDungeonStartPanel/Difficulty0");
    Hands::Tap("EquipmentDungeonStartPanel/Start");
    Hands::Tap("DynamicYesNoConfirmationPanel/NoButton");
    Loop::Run(120);
    EXPECT_EQ(keys(), before);
    EXPECT_TRUE(Node::FindActive("EquipmentDungeonStartPanel"));
}

TEST_F(Dungeons, WhoHasNoKeysForTheArmouryBuysThemAtItsDoor) {
    constexpr int key = 733;
    PlayAs("rich");
    auto own = sandbox::Belongings::Of(servers.store, Character());
    ASSERT_TRUE(sandbox::Belongings::Take(own.materials, key, own.OwnedCount(key)));
    own.Save(servers.store, Character());
    Hands::RestartGame();
    ContinueWithCharacter();
    int gems = Character().gems;
    Hands::Tap("Dungeons");
    Hands::Tap("DungeonSelectPanel/armoury");
    Hands::Tap("EquipmentDungeonStartPanel/Start");
    Hands::Tap("BuyItemPopUpScreen/Window/YesButton");
    Hands::WaitFor("the four keys", [] { return Node::FindActive("curTicketText")->Get<Text>()->text == "4"; });
    EXPECT_EQ(Character().gems, gems - 4 * 40);
    Hands::Tap("EquipmentDungeonStartPanel/Start");
    Hands::WaitForScene("Forest");
    Hands::WaitForWave();
}

TEST_F(Dungeons, TheTowerIsClimbedFloorByFloor) {
    PlayAs("rich");
    auto floor = [&] { return sandbox::Counters::Of(servers.store, Character())["tower"]; };
    int before = floor();
    servers.game.injectedFaults = {{"useItemAndMonsterInfo", sandbox::Fault::CutShort}};
    Hands::Tap("showHUDToggle");
    Hands::Tap("Despair");
    Hands::Tap("towerStartButton");
    Win("DespairTowerClearPanel");
    EXPECT_EQ(floor(), before + 1);
    EXPECT_EQ(sandbox::Counters::Of(servers.store, Character())["today/tower"], 1) << "one entry";
    Home();
    DespairTowerCurStage = DespairTowerMaxStageIndx;
    Hands::Tap("showHUDToggle");
    Hands::Tap("Despair");
    Hands::WaitToSee("DespairTowerPanel");
    EXPECT_TRUE(Node::FindActive("DespairTowerPanel/Floor3"));
    EXPECT_FALSE(Node::FindActive("DespairTowerPanel/Floor2")) << "nothing is above the last floor";
}

TEST_F(Dungeons, AShootingBossBacksOffNoFurtherThanTheTowersWalls) {
    PlayAs("traveller");
    Hands::Tap("showHUDToggle");
    Hands::Tap("Despair");
    Hands::Tap("towerStartButton");
    Hands::WaitForScene("Forest");
    Hands::WaitForWave();
    CurHp = MaxHp = 1e9;
    SetisAutoPlay(false);
    while (auto companion = Node::FindTagged("Pet")) companion->DestroyNow();  // their blows would push the boss away
    Ref<Node> boss = Driver().AllEnemyPool.at(0);
    boss->Child(0)->Get<EnemyInfo>()->tempEnemyHp = 1e18;
    for (const char* way : {"Left", "Right"}) {
        Input::Press(way, 600);
        auto seen = [&] { return BattleField::IsOnScreen(boss->Position().x); };
        EXPECT_TRUE(Loop::RunUntil(seen, 20)) << way << ": it follows, " << boss->Position().x;
        Loop::Run(300);
        EXPECT_TRUE(seen()) << way;
    }
}

TEST_F(Dungeons, WhoStandsStillInTheTowerBurnsAndStaysDown) {
    PlayAs("rich");
    Hands::Tap("showHUDToggle");
    Hands::Tap("Despair");
    Hands::Tap("towerStartButton");
    Hands::WaitForScene("Forest");
    Hands::WaitForWave();
    double begun = Time::RealSecondsSinceStart();
    CurHp = MaxHp = 1e9;  // so that the monster's blows take hardly any of it
    // The monster must outlive the companions' blows.
    Driver().AllEnemyPool.at(0)->Child(0)->Get<EnemyInfo>()->tempEnemyHp = 1e18;
    Hands::WaitFor("the fire", [] { return CurHp < .985 * MaxHp; });
    EXPECT_NEAR(Time::RealSecondsSinceStart() - begun, 16, 4);
    EXPECT_TRUE(Driver().DespairTowerFire->Active());
    CurHp = .5;
    Hands::WaitToSee("GameOverPanel");
    EXPECT_FALSE(Node::FindActive("GameOverPanel/Revive"));
    EXPECT_FALSE(Driver().DespairTowerFire->Active());
    Hands::Tap("GameOverPanel/Village");
    Hands::WaitForScene("Lobby");
}

TEST_F(Dungeons, TheArenaPaysOnce) {
    PlayAs("newcomer");
    auto& arena = ServerFunction::Arena();
    ArenaStaticData::is1VS1 = true;
    ArenaStaticData::is1cVS1c = ArenaStaticData::is3VS3 = false;
    Wait(arena.ArenaRandomAI({}));
    EXPECT_FALSE(ArenaStaticData::MachingFail);
    EXPECT_FALSE(ArenaStaticData::arenaEnemyName.empty());
    Wait(arena.ArenaClear(1));
    Wait(arena.ArenaClear(1));
    Wait(arena.ArenaPlayerInfo());
    EXPECT_EQ(ArenaStaticData::ArenaRating1, 1050) << "the second was against a player";
    EXPECT_EQ(ArenaStaticData::Arena1Win, 2);
    EXPECT_EQ(ArenaStaticData::ArenaFreeTicketCount, 3);
    Wait(arena.ArenaMyRanking());
    EXPECT_GT(ArenaStaticData::ArenaMyRank, 1) << "villagers fight there, too";
    EXPECT_TRUE(ArenaStaticData::ArenaRankName.Contains(FinalUsername));
    ArenaStaticData::is1VS1 = false;
}
