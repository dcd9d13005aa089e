// Faults between the game and its servers: lost, late and damaged answers, as the local servers really send them.
#include <filesystem>

#include "engine/data/Digest.h"
#include "engine/net/Http.h"
#include "engine/net/events/EventClient.h"
#include "engine/ui/Controls.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/CustomUtility.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/flow/title/AssetManager.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/SamplePlayers.h"
#include "tests/ScopedChanges.h"
#include "tests/World.h"

using namespace Hands;
using sandbox::Fault;

namespace sandbox {
SCRIPT("Tests/Echo", "echo") {
    call.answer["said"] = call.Field("say");
    call.answer["uuid"] = call.Field("uuid");
}
}  // namespace sandbox

struct Faults : World {
    std::string said;  // the text in the last answer
    List<std::string> lines;

    void SetUp() override {
        World::SetUp();
        SetLogWatcher([this](bool isError, std::string_view line) {
            lines.Add(std::string(line));
            if (isError) errors.Add(std::string(line));
            return false;
        });
    }
    void TearDown() override {
        EXPECT_TRUE(Loop::RunUntil(  // no request blocks its address for later ones
            [] { return WWWUtility::CoroutineCount == 0 && CustomUtility::g_setURL.empty(); }, 10));
        HttpTimeouts::defaultTotalSeconds = 30;
        World::TearDown();
    }
    Task Say(std::string text) {
        return WWWUtility::Post("Tests/Echo", {{"say", text}, {"uuid", "old"}}, [this](const std::string& answer) {
            said = WWWUtility::Open(answer, "echo")["said"].AsText();
        });
    }
    void Ask(const std::string& text) { CoroutineHandler::Instance()->RunCoroutine(Say(text)); }
    int RequestCount() { return servers.game.asked["Tests/Echo"]; }
    void WaitForTitle() {
        WaitToSee("tapToFadeIn");
        HttpTimeouts::defaultTotalSeconds = .2;  // so that requests without an answer fail soon
    }
    void RestartGame() {
        HttpTimeouts::defaultTotalSeconds = 30;
        Loop::Reset();
        Templates::Clear();
        AssetBundleLoader::Clear();
        GameStart::Prepare();
        Scenes::Load("TitleScreenVersion2");
    }
    // Runs the game in long frames until a message opens, but at most for 20 minutes of the game's time.
    void WaitMinutes() {
        for (int i = 0; i < 5000 && !Node::FindActive("messageLabel"); i++) Loop::Step(.25, false);
    }
    int CountFailedRequests() {
        return int(std::count_if(lines.begin(), lines.end(), [](auto& line) {
            return line.starts_with("Start Send WWW") && line.find("Tests/Echo") != line.npos;
        }));
    }
    bool Waiting() { return UIScreenManager::Instance()->IsVisible("LoadingWindowPanel2"); }
    bool LogContains(const std::string& text) {
        return std::any_of(lines.begin(), lines.end(), [&](auto& line) { return line.find(text) != line.npos; });
    }
};

TEST_F(Faults, APostIsRepeatedUntilTheServerAnswers) {
    WaitForTitle();
    struct {
        const char* name;
        Fault fault;
        int status;
    } cases[] = {{"closed", Fault::Close, 200},
                 {"cut", Fault::CutShort, 200},
                 {"silent", Fault::Silence, 200},
                 {"failing", Fault::None, 500},
                 {"empty", Fault::None, 200}};
    for (auto& [name, fault, status] : cases) {
        SCOPED_TRACE(name);
        lines.clear();
        servers.game.injectedFaults = {{"Tests/Echo", fault, status, "", 1000}};
        Ask(name);
        // This request is dropped, because the first one to this address still waits for its answer.
        Ask("another for the same address");
        WaitFor("three failures", [&] { return CountFailedRequests() == 3; });
        EXPECT_FALSE(Waiting());
        WaitFor("the loading window", [&] { return Waiting(); });
        EXPECT_EQ(CountFailedRequests(), 4);
        servers.game.injectedFaults.clear();
        WaitFor("the answer", [&] { return said == name; });
        EXPECT_FALSE(Waiting());
        Loop::Run(5);
        EXPECT_EQ(CountFailedRequests(), 5);
        EXPECT_TRUE(CustomUtility::g_setURL.empty());
    }
}

TEST_F(Faults, WhoAsksDuringTheWaitHasTheAddress) {
    WaitForTitle();
    HttpTimeouts::defaultTotalSeconds = 3;
    servers.game.injectedFaults = {{"Tests/Echo", Fault::None, 500}, {"Tests/Echo", Fault::Silence}};
    Ask("first");
    WaitFor("a failure", [&] { return CountFailedRequests() == 1; });
    Ask("second");
    // The first request would be sent again now, but it gives up, because the second one uses the same address.
    Loop::Run(150);
    Ask("third");
    Loop::Run(10);
    EXPECT_EQ(RequestCount(), 2);
    WaitFor("the answer", [&] { return !said.empty(); });
    EXPECT_EQ(said, "second");
}

TEST_F(Faults, AServerThatIsNotThereIsFoundAgain) {
    WaitForTitle();
    auto server = std::make_unique<sandbox::Web>();
    int port = server->Port();
    server.reset();
    GameSettings::Set("server.game", "http://127.0.0.1:" + std::to_string(port));
    Ask("refused");
    WaitFor("the loading window", [&] { return Waiting(); });
    server = std::make_unique<sandbox::Web>(port);
    server->onRequest = [this](auto& request) { return servers.game.Answer(request); };
    WaitFor("the answer", [&] {
        server->Poll();
        return said == "refused";
    });
}

TEST_F(Faults, AnAnswerThatCannotBeReadIsToldAndReported) {
    WaitForTitle();
    struct {
        const char* body;
        bool told;
    } cases[] = {{R"({"echo":{"retCode":1,"said":"wro)", false},
                 {"<br />Warning: something", false},
                 {R"({"other":{"retCode":1,"said":"wrong"}})", true},
                 {R"({"echo":{"retCode":-16,"said":"wrong"}})", true}};
    for (auto& [body, told] : cases) {
        SCOPED_TRACE(body);
        int reports = servers.game.asked["Error/GamePlayerErrorStatus"];
        servers.game.injectedFaults = {{"Tests/Echo", Fault::None, 200, body}};
        Ask("first");
        WaitFor("the report", [&] { return servers.game.asked["Error/GamePlayerErrorStatus"] > reports; });
        EXPECT_EQ(bool(Node::FindActive("messageLabel")), told);
        if (told) Tap("OkayButton");
        Ask("second");
        WaitFor("the next answer", [&] { return said == "second"; });
        said = "";
    }
}

TEST_F(Faults, AnAnswerComesAfterItsScreenHasClosed) {
    WaitForTitle();
    struct Screen : Component {};
    HttpTimeouts::defaultTotalSeconds = 5;
    for (bool atOnce : {false, true}) {
        servers.game.injectedFaults = {{"Tests/Echo", Fault::Slow}};
        auto screen = Node::Create("Screen")->Add<Screen>();
        screen->StartTask(Say("late"));
        if (!atOnce) Loop::Run(2);
        screen->node->DestroyNow();
        WaitFor("the late answer", [&] { return said == "late" && WWWUtility::CoroutineCount == 0; });
        said = "";
    }
}

TEST_F(Faults, AServerThatStaysAwayIsLeft) {
    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("Lobby");
    InventoryDataHandler::Instance().firstLoadWeapon = true;
    GameInformation::ChannelNumber = 3;
    GameInformation::SkillAdditionalDefense = .2f;  // a bonus for fights; the character selection must not show it
    double defense = GameInformation::Defense;
    servers.game.injectedFaults = {{"Tests/Echo", Fault::None, 500, "", 90}};
    Ask("never");
    WaitMinutes();
    EXPECT_EQ(RequestCount(), 90);
    EXPECT_EQ(Message(), "The server isn't responding. We'll take you back to your characters.");
    Tap("OkayButton");
    WaitForScene("CharacterSelect");
    EXPECT_FALSE(InventoryDataHandler::Instance().firstLoadWeapon);
    EXPECT_EQ(GameInformation::ChannelNumber, 0);
    EXPECT_EQ(GameInformation::CharSelDef[0], defense);
    EXPECT_FALSE(RoomClient::Game().IsConnected());
    WaitForCharacterSelect();
    Tap("StartButton");  // the player can enter play again
    WaitForScene("Lobby");

    // While the character is loaded, the game gives up after 90 requests, too.
    Scenes::Load("CharacterSelect");
    WaitForCharacterSelect();
    constexpr const char* script = "LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info";
    servers.game.asked.clear();
    servers.game.injectedFaults = {{script, Fault::None, 500, "", 1000}};
    Tap("StartButton");
    WaitForScene("LoadingScreen");
    WaitMinutes();
    Loop::Run(300);
    EXPECT_EQ(servers.game.asked[script], 90);
    Tap("OkayButton");
    WaitForScene("CharacterSelect");

    // At the character selection, the player can only end the game.
    Scenes::Load("CharacterSelect");
    WaitForScene("CharacterSelect");
    servers.game.injectedFaults = {{"Tests/Echo", Fault::None, 500, "", 90}};
    Ask("never");
    WaitMinutes();
    EXPECT_EQ(Message(), "The server isn't responding. Please try again later.");
    Tap("OkayButton");
    Loop::Run(3);
    EXPECT_TRUE(Loop::HasQuit());
}

TEST_F(Faults, AFightStandsStillWhileTheWaitCoversIt) {
    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("Lobby");
    GameInformation::StageAvailable = 0;
    GameInformation::PlayerRequiredStamina = 1;
    WorldMapStartScreen::WorldMapStartFunction();
    WaitForScene("Forest");
    WaitForWave();
    servers.game.injectedFaults = {{"Tests/Echo", Fault::None, 500, "", 1000}};
    Ask("away");
    WaitFor("the loading window", [&] { return Waiting(); });
    Loop::Run(2);
    EXPECT_EQ(Time::scale, 0);
    servers.game.injectedFaults.clear();
    WaitFor("the answer", [&] { return said == "away"; });
    Loop::Run(2);
    EXPECT_GT(Time::scale, 0);

    HttpTimeouts::defaultTotalSeconds = 3;  // a new id is only asked for when running requests have ended
    servers.game.injectedFaults = {{"Tests/Echo", Fault::Silence}};
    Ask("slow");
    CoroutineHandler::Instance()->RunCoroutine(WWWUtility::UUIDChange());
    Loop::Run(2);
    EXPECT_TRUE(UIScreenManager::Instance()->IsVisible("LoadingWindowPanel"));
    EXPECT_EQ(Time::scale, 0);
    WaitFor("the answer", [&] { return said == "slow"; });
    Loop::Run(2);
    EXPECT_GT(Time::scale, 0);
}

TEST_F(Faults, WhatOneCharacterAskedForIsNotDoneToTheNext) {
    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("Lobby");
    servers.game.injectedFaults = {{"Tests/Echo", Fault::None, 500, "", 1000}};
    Ask("first");
    WaitFor("a failure", [&] { return CountFailedRequests() == 1; });
    WWWUtility::ReturnToCharacterScreen();
    for (int time = 0; time < 2; time++)  // the old scene runs until the next one is loaded, and may still ask
        CoroutineHandler::Instance()->RunCoroutine(
            []() -> Task { co_await ::Ask({.script = "Tests/Echo", .root = "echo"}); }());
    WaitForScene("CharacterSelect");
    servers.game.injectedFaults.clear();
    int asked = RequestCount();
    Loop::Run(150);
    EXPECT_EQ(RequestCount(), asked);
    Ask("second");  // the first request no longer blocks this address
    WaitFor("the answer", [&] { return said == "second"; });
}

TEST_F(Faults, ServersThatCloseSaySoToTheirOwnPlayers) {
    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("Lobby");
    WaitFor("the event link", [&] { return !servers.events.guests.empty(); });
    sandbox::Json about;
    about["serverState"] = BuildData::Instance().serverState + 1;
    servers.events.EmitToAll("SERVERCHECK", about);
    Loop::Run(30);
    EXPECT_FALSE(Node::FindActive("countdown"));
    about["serverState"] = BuildData::Instance().serverState;
    servers.events.EmitToAll("SERVERCHECK", about);
    WaitToSee("countdown");
    EXPECT_TRUE(Loop::RunUntil([] { return Loop::HasQuit(); }, 12));
}

TEST_F(Faults, PostsWaitForANewIdAndCarryIt) {
    SignInAsGuest();
    std::string old = GameInformation::userUniqueID, sent;
    auto renewAndSend = [&] {
        servers.game.asked.clear();
        sent.clear();
        CoroutineHandler::Instance()->RunCoroutine(WWWUtility::UUIDChange());
        CoroutineHandler::Instance()->RunCoroutine(
            WWWUtility::Post("Tests/Echo", {{"uuid", old}},
                             [&](const std::string& text) { sent = WWWUtility::Open(text, "echo")["uuid"].AsText(); }));
        EXPECT_EQ(RequestCount(), 0) << "held until the renewal has ended";
        WaitFor("the held post", [&] { return !sent.empty(); });
        return sent;
    };
    struct {
        const char* name;
        Fault fault;
        int status;
        const char* body;
    } cases[] = {{"closed", Fault::Close, 200, ""},
                 {"failing", Fault::None, 500, ""},
                 {"refused", Fault::None, 200, R"({"changeUUID":{"retCode":0}})"},
                 {"without an id", Fault::None, 200, R"({"changeUUID":{"retCode":1}})"},
                 {"no answer", Fault::None, 200, "{"},
                 {"renewed, unheard of", Fault::CutShort, 200, ""},
                 {"and again", Fault::CutShort, 200, ""}};
    for (auto& [name, fault, status, body] : cases) {
        servers.game.injectedFaults = {{"ChangeUUID", fault, status, body, 1000}};
        EXPECT_EQ(renewAndSend(), old) << name << ": the old one is still good";
    }
    servers.game.injectedFaults.clear();
    EXPECT_NE(renewAndSend(), old);
    EXPECT_EQ(sent, GameInformation::userUniqueID);
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("LoadingWindowPanel"));
    UIScreenManager::Instance()->ShowLoadingScreen(1);  // as a panel does while it opens
    renewAndSend();
    EXPECT_TRUE(UIScreenManager::Instance()->IsVisible("LoadingWindowPanel"));
    GameInformation::userUniqueID.clear();
    CoroutineHandler::Instance()->RunCoroutine(WWWUtility::UUIDChange());
    EXPECT_FALSE(WWWUtility::m_bUUIDChange) << "nobody is signed in any more";
}

TEST_F(Faults, SecretsStayOutOfLogsReportsAndFiles) {
    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("Lobby");
    CoroutineHandler::Instance()->RunCoroutine(WWWUtility::UUIDChange());
    std::string old = GameInformation::userUniqueID;
    WaitFor("a new id", [&] { return GameInformation::userUniqueID != old; });
    servers.game.injectedFaults = {{"Tests/Echo", Fault::None, 200, R"({"echo":{"retCode":0,"uuid":")" + old + "\"}}"}};
    Ask("refused");
    WaitFor("the report", [&] { return servers.game.asked["Error/GamePlayerErrorStatus"] > 0; });
    Loop::Run(5);
    EXPECT_TRUE(LogContains("renew_PlayerLogin.php : False : False : "));
    EXPECT_TRUE(LogContains("a game reports: "));
    for (auto& secret : {old, GameInformation::userUniqueID, CEncryption::EncryptionKey, GameInformation::emailID}) {
        ASSERT_GT(secret.size(), 5u);
        EXPECT_FALSE(LogContains(secret)) << secret;
        for (auto& file : std::filesystem::recursive_directory_iterator(Files::DataFolder()))
            if (file.path().filename() != "device.id")  // this file has to hold the phone's own id
                EXPECT_EQ(Files::Read(file.path().string()).value_or("").find(secret), std::string::npos) << file;
    }
    Tap("OkayButton");
}

struct FallingServers : Faults {  // servers that can break down and start again; they keep only what they have stored
    std::string folder = "/tmp/falling" + RandomHex(8);
    std::unique_ptr<sandbox::Sandbox> world = std::make_unique<sandbox::Sandbox>(folder);
    int web = world->web.Port(), rooms = PortOf(world->rooms.Address()), turn = 0;

    static int PortOf(const std::string& address) { return std::stoi(address.substr(address.find(':') + 1)); }
    void SetUp() override {
        Faults::SetUp();
        GameStart::UseServers(world->WebAddress(), world->rooms.Address());
        turn = Loop::On(Loop::Phase::Receive, [this] {
            if (world) world->Poll();
        });
    }
    void TearDown() override {
        Faults::TearDown();
        Loop::Off(turn);
        world.reset();
        std::filesystem::remove_all(folder);
    }
};

TEST_F(FallingServers, AreFoundAgainByWhoeverIsInTheVillage) {
    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("Lobby");
    auto isWithOthers = [] {
        return RoomClient::Game().GetRoom() && Node::FindTagged("Player") && EventClient::Game().IsOpen();
    };
    WaitFor("the village", isWithOthers);
    std::string room = RoomClient::Game().GetRoom()->name;
    world.reset();
    Ask("still here");
    WaitFor("the loading window", [&] { return Waiting(); });
    WaitFor("the lost line", [&] { return !isWithOthers(); });
    world = std::make_unique<sandbox::Sandbox>(folder, web, rooms);
    WaitFor("the answer", [&] { return said == "still here"; });
    WaitFor("the others", isWithOthers);
    EXPECT_EQ(RoomClient::Game().GetRoom()->name, room);
}

TEST_F(FallingServers, CostNobodyTheFightThatHeHasPaidFor) {
    Files::Write(Files::DataPath("device.id"), sandbox::SamplePlayers::DeviceIdOf("rich"));
    SignInAsGuest();
    Tap("StartButton");
    for (auto way : {List<const char*>{"Dungeons", "DungeonSelectPanel/event_daily", "DailyDungeonStartPanel/Start"},
                     List<const char*>{"showHUDToggle", "Despair", "towerStartButton"}}) {
        WaitForScene("Lobby");
        for (auto* button : way) Tap(button);
        WaitForScene("Forest");
        WaitForWave();
        GameInformation::CurHp = GameInformation::MaxHp = 1e7;
        world.reset();
        Loop::Run(120);
        world = std::make_unique<sandbox::Sandbox>(folder, web, rooms);
        for (auto& root : List<Ref<Node>>(GeneratorParent::forestGenerator->AllEnemyPool))
            root->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e12, 1, 0);
        Tap("confirmButton");
        EXPECT_EQ(lastRefusedRequest, "");
    }
}

// --- Starting the game

TEST_F(Faults, TheStartWaitsForTheInitialData) {
    HttpTimeouts::defaultTotalSeconds = 3;  // long enough for the answers of a busy machine
    Hands::error = {};                      // the damaged answer logs an error, which would end each wait early
    servers.game.injectedFaults = {
        {"Game_Initial_Data", Fault::Close},     {"Game_Initial_Data", Fault::CutShort},
        {"Game_Initial_Data", Fault::Silence},   {"Game_Initial_Data", Fault::None, 500, ""},
        {"Game_Initial_Data", Fault::None, 200}, {"Game_Initial_Data", Fault::None, 200, "{\"Dmg"}};
    WaitFor("the words for it", [] {
        auto text = Node::FindActive("loadingText");
        return text && text->Get<Text>()->text == "Please check the internet";
    });
    WaitForTitle();
    EXPECT_FALSE(Node::FindActive("exitButton"));
    // One request for each of the six faults, and one with a good answer; more on a busy machine.
    EXPECT_GE(servers.game.asked["LoadPlayerData_SP/Game_StaticData/Game_Initial_Data"], 7);
    EXPECT_EQ(servers.game.asked["Log/Play_Log"], 1) << "what could not be read is reported once";
    EXPECT_EQ(errors.Count(), 1);  // for the damaged answer
    errors.clear();
}

TEST_F(Faults, WhoHasNoLineAtTheStartMayLeave) {
    ScopedValue market(const_cast<BuildData&>(BuildData::Instance()).locate, BuildData::LocateType::Vietnam2);
    servers.game.injectedFaults = {{"Game_Initial_Data", Fault::Close, 200, "", 1000}};
    WaitToSee("exitButton");
    auto text = [](const char* widget) { return Node::FindActive(widget)->GetInChildren<Text>()->text; };
    EXPECT_EQ(text("loadingText"), "Hãy kiểm tra mạng internet") << "though no language file ever came";
    EXPECT_EQ(text("exitButton"), "Thoát");
    EXPECT_EQ(servers.game.asked["StoryBoard/renew_Check_Story"], 0) << "a post gives up, and ends the game";
    Tap("exitButton");
    EXPECT_TRUE(Loop::RunUntil([] { return Loop::HasQuit(); }, 1));
}

TEST_F(Faults, TheStartGoesOnWhenBundlesComeBadly) {
    auto content = std::make_unique<sandbox::Web>();  // a server that the test can stop
    int port = content->Port(), served = 0;
    std::map<std::string, int> asked;
    auto answer = [&](const sandbox::WebRequest& request) {
        served++;
        sandbox::WebAnswer bundle = servers.content.Answer(request);
        std::string name = request.path.substr(request.path.rfind('/') + 1);
        int time = ++asked[name];
        if (name == "jsonbundle" && time == 1) bundle.fault = Fault::Silence;
        if (name == "jsonbundle" && time == 2) bundle.fault = Fault::CutShort;
        if (name == "jsonbundle" && time == 3) bundle.body.resize(bundle.body.size() / 2);
        if (name == "jsonbundle" && time == 4) bundle.body[bundle.body.size() / 2] ^= 4;
        if (name == "uiprefabbundle" && time == 1) bundle = {500, "text/plain", "No"};
        return bundle;
    };
    content->onRequest = answer;
    GameSettings::Set("server.content", "http://127.0.0.1:" + std::to_string(port));
    AssetBundleLoader::Clear();
    ScopedValue patience(AssetManager::downloadStallSeconds, .2);
    ScopedFrameHook polls([&] {
        if (content) content->Poll();
    });
    WaitFor("half of the bundles", [&] { return served > 150; });
    content.reset();
    Loop::Run(120);
    EXPECT_FALSE(Node::FindActive("tapToFadeIn"));
    EXPECT_EQ(servers.game.asked["StoryBoard/renew_Check_Story"], 0) << "a post gives up, and ends the game";
    content = std::make_unique<sandbox::Web>(port);
    content->onRequest = answer;
    WaitForTitle();
    EXPECT_EQ(asked["jsonbundle"], 5);
    EXPECT_EQ(asked["uiprefabbundle"], 2);
    errors.clear();
}

TEST_F(Faults, TheStartRepairsWhatItKept) {
    AssetBundleLoader::Clear();
    WaitForTitle();
    std::string folder = Files::DataPath("bundles/");
    auto kept = [&](const char* name) { return folder + name + "@" + std::to_string(servers.content.Version(name)); };
    std::string whole = Files::Read(kept("jsonbundle")).value(), changed = whole;
    changed[changed.size() / 2] ^= 1;
    Files::Write(kept("jsonbundle"), changed);
    std::filesystem::resize_file(kept("uiprefabbundle"), 1000);
    RestartGame();
    WaitForTitle();
    EXPECT_EQ(errors.Count(), 2);
    EXPECT_TRUE(Files::Read(kept("jsonbundle")) == whole);

    std::filesystem::remove_all(folder);  // from now on every write fails, as on a full phone
    std::filesystem::create_directories(folder);
    for (const char* name : {"jsonbundle", "uiprefabbundle"})
        std::filesystem::create_symlink("/dev/full", kept(name) + ".new");
    std::filesystem::create_symlink("/dev/full", Files::DataPath("Language.txt.new"));
    errors.clear();
    RestartGame();
    WaitForTitle();
    EXPECT_EQ(errors.Count(), 3);
    EXPECT_NE(errors[0].find("No space left"), std::string::npos) << errors[0];
    EXPECT_TRUE(AssetBundleLoader::Text("jsonbundle", "static_Game"));
    EXPECT_FALSE(std::filesystem::exists(kept("jsonbundle")));
    errors.clear();
}

TEST_F(Faults, TheTitleSpeaksOneLanguageOnceThePlayersHasChanged) {
    AssetBundleLoader::Clear();
    WaitForTitle();
    Files::Write(Files::DataPath("Language.txt"), "Tap to start = Toucher");
    Settings::SetText("Language", "LanguageTranslation_fr");
    RestartGame();
    WaitForTitle();
    EXPECT_EQ(Node::FindActive("TapText")->Get<Text>()->text, "Tap to start");
}
