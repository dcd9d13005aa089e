// From the first frame into play, with taps on what is drawn.
#include <sys/resource.h>

#include "engine/device/Device.h"
#include "engine/net/events/EventClient.h"
#include "engine/ui/Controls.h"
#include "game/core/records/BuildData.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/GameDictionary.h"
#include "game/flow/title/AssetManager.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Belongings.h"
#include "tests/ScopedChanges.h"
#include "tests/World.h"

using namespace Hands;
using Road = World;

TEST_F(Road, ANewPlayerMakesACharacterAndEntersTheVillage) {
    rlimit before, few;  // how many files may be open at once; a phone allows few
    getrlimit(RLIMIT_NOFILE, &before);
    few = before;
    few.rlim_cur = 256;
    setrlimit(RLIMIT_NOFILE, &few);
    SignInAsGuest();
    EXPECT_EQ(Scenes::Active(), "CharacterSelect");
    Tap("/UiRoot/Right");  // chooses the woman
    MakeCharacter("Marigold");
    WaitForScene("Lobby");
    EXPECT_EQ(GameInformation::FinalUsername, "Marigold");
    EXPECT_EQ(GameInformation::CharacterPlayer, 1);
    EXPECT_GT(GameInformation::MaxHp, 0);
    EXPECT_EQ(GameInformation::CurHp, GameInformation::MaxHp);
    setrlimit(RLIMIT_NOFILE, &before);
}

TEST_F(Road, TheThaiGameHearsItsEventServer) {  // this country's event server has an address of its own
    ScopedValue market(const_cast<BuildData&>(BuildData::Instance()).locate, BuildData::LocateType::Thailand);
    RestartGame();
    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("Lobby");
    WaitFor("the event server", [] { return EventClient::Game().IsOpen(); });
}

TEST_F(Road, WhoHasAnOlderBuildIsToldSo) {
    servers.game.injectedFaults = {{"Game_Initial_Data", {}, 200, R"({"BuildVersion":2})"}};
    ScopedValue market(const_cast<BuildData&>(BuildData::Instance()).locate, BuildData::LocateType::Vietnam2);
    Tap("UpdateVersionPanel/Window/Buttons/Update");
    EXPECT_EQ(Message(), ClientVersion::OPEN_URL()) << "no browser opens here";
    EXPECT_FALSE(Loop::HasQuit());
    Tap("OkayButton");
    Loop::Run(2);
    EXPECT_TRUE(Loop::HasQuit());
}

TEST_F(Road, WhereNoStoreSellsTheGameOneCanOnlyLeaveIt) {
    servers.game.injectedFaults = {{"Game_Initial_Data", {}, 200, R"({"BuildVersion":2})"}};
    WaitToSee("UpdateVersionPanel/Window/Buttons/Exit");
    EXPECT_FALSE(Node::FindActive("UpdateVersionPanel/Window/Buttons/Update"));
    EXPECT_EQ(Node::FindActive("UpdateVersionPanel/Window/Buttons/Exit")->Position().x,
              Node::FindActive("UpdateVersionPanel/Window")->Position().x);
}

TEST_F(Road, ARefusedSignInSaysSoAndCanBeTriedAgain) {
    servers.game.injectedFaults.push_back({"renew_PlayerLogin", {}, 200, R"({"login":{"retCode":-2}})"});
    WaitToSee("Accept");
    Tap("m_Login_Toggle");
    Tap("Accept");
    Tap("tapToFadeIn");
    Tap("kakaoLoginBtn");
    EXPECT_FALSE(Message().empty());
    Tap("OkayButton");
    Tap("kakaoLoginBtn");
    WaitForCharacterSelect();
    EXPECT_EQ(Scenes::Active(), "CharacterSelect");
}

TEST_F(Road, AGuestWhomAFullPhoneWouldForgetIsToldToMakeRoom) {
    // A folder with this name keeps the game from storing the phone's id.
    std::string inTheWay = Files::DataPath("device.id.new");
    std::filesystem::create_directories(inTheWay);
    WaitToSee("Accept");
    Tap("m_Login_Toggle");
    Tap("Accept");
    Tap("tapToFadeIn");
    Tap("kakaoLoginBtn");
    EXPECT_NE(Message().find("no room on your phone"), std::string::npos);
    EXPECT_EQ(servers.game.asked["Login/renew_PlayerLogin"], 0);
    errors.clear();
    std::filesystem::remove(inTheWay);
    Tap("OkayButton");
    Tap("kakaoLoginBtn");
    WaitForCharacterSelect();
}

TEST_F(Road, TheTermsAreAskedOnlyOnce) {
    WaitToSee("Accept");
    Tap("m_Login_Toggle");
    Tap("Accept");
    EXPECT_TRUE(PlayerSaveData::playerSaveData.PushMessage) << "the settings say otherwise";
    Loop::Reset();  // the game ends, and is started again
    GameInformation::IsAgreementDone = false;
    Scenes::SetBuilder(Templates::BuildScene);
    Scenes::Load("TitleScreenVersion2");
    WaitToSee("tapToFadeIn");
    EXPECT_FALSE(Node::FindActive("Accept"));
}

TEST_F(Road, AStoppedAccountDoesNotPlay) {
    servers.game.injectedFaults.push_back({"renew_PlayerLogin", {}, 200, R"({"login":{"retCode":-12,"code":7}})"});
    WaitToSee("Accept");
    Tap("m_Login_Toggle");
    Tap("Accept");
    Tap("tapToFadeIn");
    Tap("kakaoLoginBtn");
    EXPECT_NE(Message().find("code: 7"), std::string::npos);
    Tap("OkayButton");
    Loop::Run(2);
    EXPECT_TRUE(Loop::HasQuit());
}

TEST_F(Road, ATakenNameIsToldAndAnotherOneGoes) {
    servers.game.injectedFaults = {{"renew_MaleUsername", {}, 200, R"({"maleUs)"},
                                   {"renew_MaleUsername", {}, 200, R"({"maleUserName":{"retCode":-19}})"}};
    SignInAsGuest();
    MakeCharacter("Marigold ");  // a phone's keyboard adds the blank
    EXPECT_EQ(Message(), "The connection failed. Please try again.");
    Tap("OkayButton");
    Tap("OkButton");
    EXPECT_EQ(Message(), "This name is taken. Please choose another one.");
    Tap("OkayButton");
    Tap("OkButton");
    WaitForScene("Lobby");
}

TEST_F(Road, AServerThatGoesAwayIsWaitedForAtEveryStep) {
    const char* steps[] = {"renew_PlayerLogin",          "renew_Equipment",        "renew_MaleUsername",
                           "renew_Add_New_Character_Sh", "renew_ChangeCharacter",  "renew_GetGameCompDictionary",
                           "renew_UpdatePlayerStatusOn", "renew_Character_Basic_I"};
    GameDictionary::IsLoadedAll = false;
    for (auto step : steps) servers.game.injectedFaults.push_back({step, sandbox::Fault::Close, 200, "", 2});
    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("Lobby");
    for (auto& trouble : servers.game.injectedFaults)
        EXPECT_EQ(trouble.times, 0) << trouble.path << " was not asked again";
}

TEST_F(Road, AFailedEntryLeadsBackToTheCharacters) {
    servers.game.injectedFaults.push_back(
        {"renew_Character_Basic_Info", {}, 200, R"({"Character_Basic_Info":{"retCode":1,"Character_Basic_Stat":3}})"});
    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("LoadingScreen");
    WaitForScene("CharacterSelect");
    EXPECT_EQ(Message(), "Couldn't load your character. Please try again.");
    EXPECT_EQ(errors.Count(), 1);
    errors.clear();
    Tap("OkayButton");
    Tap("StartButton");
    WaitForScene("Lobby");
}

TEST_F(Road, NobodyPlaysWithoutTheGamesTables) {
    GameDictionary::IsLoadedAll = false;
    constexpr const char* script = "renew_GetGameCompDictionary";
    constexpr const char* damaged =
        R"({"getGameCompDictionary":{"retCode":1,"gameData":{"Companion_Skills":[null]},"BuffData":{}}})";
    servers.game.injectedFaults.push_back({script, {}, 200, R"({"getGameCompDictionary":{"retCode":-10}})"});
    servers.game.injectedFaults.push_back({script, {}, 200, damaged});
    servers.game.injectedFaults.push_back({script, {}, 200, R"({"getGameCompDictionary":{"retC)"});
    SignInAsGuest();
    MakeCharacter("Marigold");
    for (int i = 0; i < 3; i++) {
        EXPECT_FALSE(Message().empty());
        EXPECT_EQ(Scenes::Active(), "CharacterSelect");
        Tap("OkayButton");
        Tap("StartButton");
    }
    WaitForScene("Lobby");
    EXPECT_EQ(errors.Count(), 1);  // for the damaged table
    errors.clear();
}

TEST_F(Road, TheBackKeyAsksAtEveryStepBeforeItLeaves) {
    auto backKey = [] {
        Input::Press("Escape");
        Loop::Run(20);
    };
    auto askedAndStayed = [&](const char* step) {
        backKey();
        EXPECT_TRUE(Node::FindActive("NoButton")) << step;
        backKey();  // the same key closes the question
        EXPECT_FALSE(Node::FindActive("NoButton")) << step;
        backKey();
        Tap("NoButton");
        Loop::Run(20);
        EXPECT_FALSE(Loop::HasQuit()) << step;
    };
    WaitToSee("Accept");
    askedAndStayed("terms");
    Tap("m_Login_Toggle");
    Tap("Accept");
    askedAndStayed("title");
    Tap("tapToFadeIn");
    askedAndStayed("sign-in");
    Tap("kakaoLoginBtn");
    WaitForCharacterSelect();
    askedAndStayed("characters");
    Tap("StartButton");
    Tap("OkButton");
    EXPECT_EQ(Message(), "Please enter a name.");
    for (const char* open : {"OkayButton", "nameField"}) {  // what lies on top closes first, as in the village
        backKey();
        EXPECT_FALSE(Node::FindActive(open));
        EXPECT_FALSE(Node::FindActive("NoButton")) << open;
    }
    backKey();
    Tap("YesButton");
    Loop::Run(5);
    EXPECT_TRUE(Loop::HasQuit());
}

// --- A player who has a character already

struct OldPlayer : World {
    sandbox::Account account{.id = Device::Id(), .number = 7};
    sandbox::Character hazel{.name = "Hazelnut", .number = 70, .level = 12};
    void SetUp() override {
        World::SetUp();
        account.id = Device::Id();
        sandbox::Players::Save(servers.store, account);
        sandbox::Players::Save(servers.store, account, hazel);
        servers.store.Put(hazel.name, sandbox::NameOwner{sandbox::Players::Key(account, 0)});
    }
    static std::string Says(const char* widget) { return Node::FindActive(widget)->GetInChildren<Text>(true)->text; }
};

TEST_F(OldPlayer, DeletesACharacterOnceItsNameIsTyped) {
    SignInAsGuest();
    EXPECT_EQ(Says("characterName"), "Hazelnut");
    EXPECT_EQ(Says("characterLevel"), "Lv. 12");
    EXPECT_FALSE(Node::FindActive("Custom"));
    WaitToSee("Stats");  // the stats are known before the character has been played
    const std::string questions = "/UiRoot/Deletion/";
    auto type = [&](const char* name) {
        Tap("m_inputField");
        Input::Type(name);
        Tap(questions + "confirmationPanel/Window/Ok");
    };
    Tap("Delete");
    type("hazelnut");
    Tap(questions + "IDWrongPanel/Window/Ok");
    type("Hazelnut");
    EXPECT_EQ(servers.game.asked["DeleteCharacter/renew_DeleteChar"], 0);
    // The server deletes the character, but its answer is lost.
    servers.game.injectedFaults = {{"renew_DeleteChar", sandbox::Fault::CutShort}};
    Tap(questions + "DeleteConfirmationAgainPanel/Window/Ok");
    WaitToSee("Custom");
    EXPECT_EQ(Says("characterName"), "");
    EXPECT_FALSE(sandbox::Players::Find(servers.store, account, 0));
    MakeCharacter("Hazelnut");  // the name is free again
    WaitForScene("Lobby");
}

TEST_F(OldPlayer, HearsOfEachFailureAndPlaysOnlyWhomTheServerKnowsAsChosen) {
    constexpr const char* damaged = R"({"retC)";
    servers.game.injectedFaults = {{"renew_Equipment", {}, 200, damaged},
                                   {"renew_ChangeCharacter", {}, 200, R"({"changecharacter":{"retCode":-10}})"},
                                   {"renew_ChangeCharacter", {}, 200, damaged}};
    WaitToSee("Accept");
    Tap("m_Login_Toggle");
    Tap("Accept");
    Tap("tapToFadeIn");
    Tap("kakaoLoginBtn");
    EXPECT_EQ(Message(), "Couldn't sign in. Please try again.");
    Tap("OkayButton");
    Tap("kakaoLoginBtn");
    WaitForCharacterSelect();
    for (int time = 0; time < 2; time++) {
        Tap("StartButton");
        EXPECT_EQ(Message(), "Couldn't load your character. Please try again.");
        EXPECT_EQ(Scenes::Active(), "CharacterSelect");
        Tap("OkayButton");
    }
    Tap("StartButton");
    WaitForScene("Lobby");
}

TEST_F(OldPlayer, SeesWhatBothCharactersCanDo) {
    sandbox::Character rose{.name = "Rosemary", .number = 71, .place = 1, .level = 30};
    sandbox::Players::Save(servers.store, account, rose);
    SignInAsGuest();
    WaitToSee("Stats");
    constexpr const char* health = "/UiRoot/Stats/slotOn/HP/Value";
    std::string his = Says(health);
    Tap("/UiRoot/Right");
    WaitToSee("Stats");
    EXPECT_NE(Says(health), his);
    EXPECT_EQ(Says("characterName"), "Rosemary");
}

TEST_F(OldPlayer, ChoosesAServerAndMovesForATicket) {
    Loop::Run(1);
    GameInformation::devideServer = true;  // as in a build with several servers
    WaitToSee("Accept");
    Tap("m_Login_Toggle");
    Tap("Accept");
    Tap("kakaoLoginBtn");
    WaitToSee("Chosen");
    EXPECT_EQ(Says("Chosen"), "Lantern Hill");  // the server that the player was on last
    Tap("Chosen");
    WaitToSee("Recent");
    Input::Press("Escape");
    Loop::Run(20);
    EXPECT_FALSE(Node::FindActive("Recent") || Node::FindActive("NoButton")) << "the window closes, and no more";
    Tap("Chosen");
    EXPECT_EQ(Says("Recent"), "Lantern Hill");
    auto list = Node::FindActive("ServerListParent");
    ASSERT_EQ(list->ChildCount(), 2);
    Input::Tap(list->Child(0));
    EXPECT_EQ(Says("Chosen"), "Fern Hollow");
    Tap("/TitleRoot/SignIn/ServerSelectBtn/Start");
    WaitForCharacterSelect();
    EXPECT_EQ(Says("characterName"), "");  // Hazelnut stays on the other server
    MakeCharacter("Marigold");
    WaitForScene("Lobby");

    WaitFor("the village", [] { return bool(Node::FindTagged("Player")); });
    UIScreenManager::Instance()->Show("ChangeServerSelectPanel");
    Tap("Use");
    EXPECT_EQ(Message(), "Choose a server first.");
    Tap("OkayButton");
    auto move = [&](int option) {
        Tap("/UiRoot/ChangeServerSelectPanel/Window/Chosen");
        WaitToSee("optionContents");
        Input::Tap(Node::FindActive("optionContents")->Child(option));
        Tap("Use");
        std::string answer = Message();
        if (answer.find("You've moved") == answer.npos) Tap("OkayButton");
        return answer;
    };
    constexpr int lanternHill = 0, amberCoast = 1;
    EXPECT_EQ(move(lanternHill), "You need a Server Change Ticket.");
    auto here = *servers.store.Get<sandbox::Account>(account.id);
    auto marigold = *sandbox::Players::Find(servers.store, here, 0);
    auto belongings = sandbox::Belongings::Of(servers.store, marigold);
    sandbox::Belongings::Add(servers.store, belongings.potions, 1054, 1);
    belongings.Save(servers.store, marigold);
    EXPECT_EQ(move(lanternHill), "You already have a character of that gender there.");
    servers.game.injectedFaults = {
        {"Login/ChangeServer", sandbox::Fault::CutShort}};  // the server moves the account, but the answer is lost
    EXPECT_EQ(move(amberCoast), "You've moved! Please restart the game.");
    Tap("OkayButton");
    Loop::Run(2);
    EXPECT_TRUE(Loop::HasQuit());
    here = *servers.store.Get<sandbox::Account>(account.id);
    EXPECT_EQ(here.server, 3);
    EXPECT_EQ(sandbox::Players::Find(servers.store, here, 0)->name, "Marigold");
}

TEST_F(Road, ATrialKeepsItsNumber) {
    for (int start = 0; start < 2; start++) {
        WaitToSee("tapToFadeIn");
        AssetManager::IsEditorTesting = true;
        if (Node::FindActive("Accept")) {
            Tap("m_Login_Toggle");
            Tap("Accept");
        }
        Tap("tapToFadeIn");
        WaitForCharacterSelect();
        if (!start) Scenes::Load("TitleScreenVersion2");
    }
    EXPECT_EQ(servers.store.All<sandbox::Account>().size(), 1u);
}
