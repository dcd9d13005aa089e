#include "engine/core/Time.h"
#include "engine/device/Device.h"
#include "engine/ui/Graphics.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/reports/OutsideServices.h"
#include "game/core/reports/PlayerLocation.h"
#include "game/core/reports/StaminaTimer.h"
#include "game/core/reports/StatusReports.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "sandbox/flow/Players.h"
#include "sandbox/flow/ServerTime.h"
#include "sandbox/flow/Stats.h"
#include "tests/World.h"

using namespace GameInformation;

struct Reports : World {
    sandbox::Account account{.id = "somebody", .uuid = "known"};
    void SetUp() override {
        World::SetUp();
        Scenes::SetBuilder([](const std::string&) {});
        GoTo("Lobby");
        servers.store.Put("known", sandbox::Session{"somebody"});
        sandbox::Players::Save(servers.store, account);
        Save({.name = "Jo"});
        userUniqueID = "known";
        Tutorial_ID = completedTutorialId;
    }
    void GoTo(const std::string& scene) {
        Scenes::Load(scene);
        Loop::Run(2);
    }
    void Save(const sandbox::Character& character) { sandbox::Players::Save(servers.store, account, character); }
    sandbox::Character Jo() { return *sandbox::Players::Find(servers.store, account, 0); }
    int Asked(const char* script) { return servers.game.asked[script]; }
};

TEST_F(Reports, TheServerKnowsWhereThePlayerIs) {
    ChannelNumber = 3;
    PlayerLocation::Instance()->Init();
    PlayerLocation::Instance()->Init();
    Hands::WaitFor("the report", [&] { return Jo().location == "Lobby 0:Channel3"; });
    GoTo("LoadingScreen");
    GoTo("WorldMap");
    Hands::WaitFor("the next report", [&] { return Jo().location == "WorldMap"; });
    EXPECT_EQ(Asked("Check/OnlinePlayTime_Check"), 2);
    userUniqueID.clear();
    EXPECT_TRUE(PlayerLocation::Instance()->StartTask(SavePlayerStat::UpdatePlayerStatusOffline()).Ended());
    userUniqueID = "known";
    PlayerLocation::Instance()->StartTask(SavePlayerStat::UpdatePlayerStatusOffline());
    Hands::WaitFor("the farewell", [&] { return Jo().location.empty(); });
}

TEST_F(Reports, DataHaveComeOnceTheServerSaysSo) {
    auto database = LoadingDatabase::Instance();
    database->DatabaseLoading();
    database->StartTask(PlayerUpdateData::UpdatePlayerInformation("PlayerGold"));
    EXPECT_FALSE(database->isLoadingDone);
    Hands::WaitFor("the answer", [&] { return database->isLoadingDone; });
}

TEST_F(Reports, ABattleIsToldByItsKind) {
    GoTo("Forest");
    struct {
        ForestType type;
        int stage;
        const char* text;
    } cases[] = {{ForestType::FOREST, 0, "stage 1-1"},  {ForestType::FOREST, 14, "stage 1-15"},
                 {ForestType::FOREST, 15, "stage 2-1"}, {ForestType::BATTLETOWER, 0, "Forest"},
                 {ForestType::CHAOSGATE, 0, "Chaos"},   {ForestType::EQUIPMENT, 0, "Equipment Dungeon"}};
    for (auto& one : cases) {
        forestType = one.type;
        StageAvailable = one.stage;
        EXPECT_EQ(PlayerLocation::Where(), one.text);
    }
    StageAvailable = 0;
}

TEST_F(Reports, StaminaComesBackWithTime) {
    Save({.name = "Jo", .staminaAt = sandbox::ServerTime() - 3 * sandbox::secondsPerStamina - 20, .stamina = 10});
    PlayerStamina = 10;
    PlayerMaxStamina = 50;
    CurrentStaminaTimer = -920;
    MaxStaminaTimer = 300;
    Chat_RepPoints_CurrentCooldown = 1;
    Chat_RepPoints_ConstCooldown = 60;
    isChat_RepPoints_Ready = false;
    StaminaTimer::Restart();  // the server at once adds the stamina that has grown meanwhile
    Hands::WaitFor("the points", [] { return PlayerStamina == 13; });
    EXPECT_NEAR(CurrentStaminaTimer, 20, 3);

    Templates::Read("panel Purse\n  use StaminaTimerDisplay", "test");
    auto display = Templates::Find("Purse")->Copy()->GetInChildren<StaminaTimerDisplay>();
    for (auto [counted, text] :
         {std::pair(240.f, "1: 00"), {238.5f, "1: 01"}, {299.6f, "0: 00"}, {400.f, "0: 00"}, {175.f, "2: 05"}}) {
        CurrentStaminaTimer = counted;
        display->ShowTimer();
        EXPECT_EQ(display->displayTimer->text, text);
    }
    PlayerStamina = PlayerMaxStamina;
    CurrentStaminaTimer = 7;
    Loop::Run(70);
    EXPECT_EQ(display->displayTimer->text, "");
    EXPECT_EQ(CurrentStaminaTimer, 7);
    EXPECT_TRUE(isChat_RepPoints_Ready);

    PlayerStamina = 13;
    CurrentStaminaTimer = 50;
    int before = Asked("UpdatePlayerData_SP/Player_Stamina/renew_update_character_stamina");
    StaminaTimer::Restart();
    Time::scale = 2.7f;  // a fast fight
    Loop::Run(30);
    Time::scale = 1;
    EXPECT_EQ(Asked("UpdatePlayerData_SP/Player_Stamina/renew_update_character_stamina"), before);
    EXPECT_NEAR(CurrentStaminaTimer, 50.5, .1);

    CurrentStaminaTimer = MaxStaminaTimer;
    Loop::Run(1);
    display->ShowTimer();
    EXPECT_EQ(display->displayTimer->text, "0: 00") << "until the server has answered";

    Hands::WaitFor("the answer", [] { return CurrentStaminaTimer < MaxStaminaTimer; });
    Save({.name = "Jo", .staminaAt = sandbox::ServerTime(), .stamina = 13});
    PlayerStamina = 13;
    Loop::Step(2 * sandbox::secondsPerStamina);  // the phone has slept
    Hands::WaitFor("what came back meanwhile", [] { return PlayerStamina == 15; });

    sandbox::Character full{.staminaAt = sandbox::ServerTime() - 200, .stamina = sandbox::maxStamina};
    sandbox::RegenerateStamina(full);  // time at full stamina does not count towards the next point
    EXPECT_NEAR(double(full.staminaAt), double(sandbox::ServerTime()), 2);
}

TEST_F(Reports, OutsideServicesHearWhatTheGameTells) {
    List<std::string> lines;
    auto was = SetLogWatcher([&](bool, std::string_view line) {
        lines.Add(std::string(line));
        return false;
    });
    UserIDRandNumber = 7;
    FirebaseAnalyticsManager::StageClear(3, 12, 1);
    EXPECT_EQ(lines.Count(), 2);
    EXPECT_TRUE(lines[0].ends_with("post_score level=3 character=7 score=12 score=12")) << lines[0];
    EXPECT_TRUE(lines[1].ends_with("post_score level=3 character=7 score=12")) << lines[1];

    auto community = Node::Create("Community")->GetOrAdd<NaverManager>();
    GoTo("Forest");
    lines.clear();
    community->OnClickGlinkButton();
    EXPECT_TRUE(lines.empty()) << "nothing covers a fight";
    GoTo("Lobby");
    lines.clear();
    community->OnClickGlinkButton();
    ASSERT_FALSE(lines.empty());
    EXPECT_TRUE(lines.back().ends_with("open home")) << lines.back();

    lines.clear();
    PushMessage silent{.from = "server"}, loud{.from = "server", .notification = {{"Sale", "Today only"}}};
    FireBasePush::OnMessage(silent);
    FireBasePush::OnMessage(loud);
    EXPECT_EQ(lines, List<std::string>{"From : server Title Sale Body Today only"});
    EXPECT_EQ(loud.data["icon"], "App-icon4");
    CharacterPlayer = 0;
    SetLogWatcher(was);
}
