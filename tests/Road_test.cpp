// From the first frame into play, with taps on what is drawn.
#include "engine/ui/Graphics.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/GameDictionary.h"
#include "sandbox/flow/Players.h"
#include "tests/World.h"

using namespace Hands;
using Road = World;

TEST_F(Road, ANewPlayerMakesACharacterAndEntersTheVillage) {
    SignInAsGuest();
    EXPECT_EQ(Scenes::Active(), "CharacterSelect");
    Tap("/UiRoot/Right");  // the woman
    MakeCharacter("Marigold");
    WaitForScene("Lobby");
    EXPECT_EQ(GameInformation::FinalUsername, "Marigold");
    EXPECT_EQ(GameInformation::CharacterPlayer, 1);
    EXPECT_GT(GameInformation::MaxHp, 0);
    EXPECT_EQ(GameInformation::CurHp, GameInformation::MaxHp);
}

TEST_F(Road, ARefusedSignInSaysSoAndCanBeTriedAgain) {
    servers.game.troubles.push_back({"renew_PlayerLogin", {}, 200, R"({"login":{"retCode":-2}})"});
    WaitToSee("Accept");
    Tap("m_Login_Toggle");
    Tap("Accept");
    Tap("tapToFadeIn");
    Tap("kakaoLoginBtn");
    EXPECT_FALSE(Message().empty());
    Tap("OkayButton");
    Tap("kakaoLoginBtn");
    WaitForCharacters();
    EXPECT_EQ(Scenes::Active(), "CharacterSelect");
}

TEST_F(Road, TheTermsAreAskedOnlyOnce) {
    WaitToSee("Accept");
    Tap("m_Login_Toggle");
    Tap("Accept");
    Loop::Reset();  // the game ends, and is started again
    GameInformation::IsAgreementDone = false;
    Scenes::SetSource(Templates::BuildScene);
    Scenes::Load("TitleScreenVersion2");
    WaitToSee("tapToFadeIn");
    EXPECT_FALSE(Node::FindActive("Accept"));
}

TEST_F(Road, AStoppedAccountDoesNotPlay) {
    servers.game.troubles.push_back({"renew_PlayerLogin", {}, 200, R"({"login":{"retCode":-12,"code":7}})"});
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
    servers.game.troubles.push_back({"renew_MaleUsername", {}, 200, R"({"maleUserName":{"retCode":-19}})"});
    SignInAsGuest();
    MakeCharacter("Marigold");
    EXPECT_EQ(Message(), "Nickname already exists.");
    Tap("OkayButton");
    Tap("OkButton");
    WaitForScene("Lobby");
}

TEST_F(Road, AServerThatGoesAwayIsWaitedFor) {
    servers.game.troubles.push_back({"renew_Equipment", sandbox::Fault::Close, 200, "", 3});
    SignInAsGuest();
    EXPECT_GE(servers.game.asked["Login/Characters_InitData/renew_Equipment"], 4);
}

TEST_F(Road, AFailedEntryLeadsBackToTheCharacters) {
    servers.game.troubles.push_back(
        {"renew_Character_Basic_Info", {}, 200, R"({"Character_Basic_Info":{"retCode":1,"Character_Basic_Stat":3}})"});
    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("LoadingScreen");
    WaitForScene("CharacterSelect");
    EXPECT_EQ(Message(), "Your character could not be loaded. Please try again.");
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
    servers.game.troubles.push_back({script, {}, 200, R"({"getGameCompDictionary":{"retCode":-10}})"});
    servers.game.troubles.push_back({script, {}, 200, damaged});
    servers.game.troubles.push_back({script, {}, 200, R"({"getGameCompDictionary":{"retC)"});
    SignInAsGuest();
    MakeCharacter("Marigold");
    for (int i = 0; i < 3; i++) {
        EXPECT_FALSE(Message().empty());
        EXPECT_EQ(Scenes::Active(), "CharacterSelect");
        Tap("OkayButton");
        Tap("StartButton");
    }
    WaitForScene("Lobby");
    EXPECT_EQ(errors.Count(), 1);  // of the damaged table
    errors.clear();
}

TEST_F(Road, TheBackKeyAsksBeforeItLeaves) {
    SignInAsGuest();
    Input::Press("Escape");
    Tap("NoButton");
    Loop::Run(30);
    EXPECT_FALSE(Loop::HasQuit());
    Input::Press("Escape");
    Tap("YesButton");
    Loop::Run(5);
    EXPECT_TRUE(Loop::HasQuit());
}
