// The comic over the title, the intro, and the stories before and after a stage: each is shown once, and none holds up
// the game.
#include "engine/net/Http.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/SceneView.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/StageCalls.h"
#include "game/core/records/BuildData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/Ways.h"
#include "game/flow/hub/Portal.h"
#include "game/flow/story/StoryGenerator.h"
#include "game/flow/story/StoryLoading.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/ui/Connecting.h"
#include "sandbox/flow/Entry.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace Hands;
using namespace GameInformation;

struct Stories : Playing {
    void TearDown() override {
        Playing::TearDown();
        sandbox::newcomerGuideEnabled = false;
        HttpTimeouts::defaultTotalSeconds = 30;
    }
    void Offer() {  // the local server sends stories only if newcomers are guided
        sandbox::newcomerGuideEnabled = true;
        Wait(StoryGenerator::StoryChechk());
        sandbox::newcomerGuideEnabled = false;
    }
    static void Enter(int stage) {
        WorldMapStage::Choose(stage, true);
        if (!WorldMapStartScreen::tellStory()) Ways::To("Forest", ForestType::FOREST);
    }
    static std::string Words() {
        auto words = Node::FindActive("ContentsText");
        return words ? words->Get<Text>()->text : "";
    }
    static bool HasUnseenLetters() { return Words().find("<color=#00000000>") != std::string::npos; }
    static void ReadOn() {  // the first tap shows all of a line, the next one goes on
        WaitFor("a line", HasUnseenLetters);
        Input::Tap("TouchButton");
        Loop::Run(2);
        EXPECT_FALSE(HasUnseenLetters());
        Input::Tap("TouchButton");
        Loop::Run(2);
    }
};

TEST_F(Stories, OneIsReadBeforeItsStageAndOnlyOnce) {
    Play();
    Offer();
    auto character = Character();
    character.stage = 1;
    sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), character);
    renewForest::UnlockNextStage(0);
    Portal::PartyCheckAndGoToWorld();
    WaitForScene("WorldMap");
    Tap("Stage1");
    Tap("startObject");
    WaitForScene("Story");
    int lines = StoryGenerator::storyLines.Count();
    EXPECT_NE(StoryGenerator::storyLines.at(0).m_StoryString.find("Marigold"), std::string::npos);
    EXPECT_TRUE(SoundManager::IsPlaying(StoryGenerator::storyLines[0].m_BGMSound));
    EXPECT_TRUE(Node::FindActive("LeftCharacter/Own")) << "the own character, as it is dressed";
    static List<std::string> scenes;
    scenes.clear();
    Scenes::OnLoaded([](const std::string& scene) { scenes.Add(scene); });
    for (int i = 0; i < lines; i++) ReadOn();
    WaitForWave();
    EXPECT_EQ(scenes, List<std::string>{"Forest"}) << "all was there while the player read";
    EXPECT_FALSE(StoryGenerator::HasUnseenStory());
}

TEST_F(Stories, WhoClosesTheGameDuringOneIsToldItAfterTheNextStart) {
    sandbox::newcomerGuideEnabled = true;
    PlayAs("traveller");
    Enter(1);
    WaitToSee("SkipButton");
    Settings::Save();
    RestartGame();
    PlayerSaveData::playerSaveData = {};
    ContinueWithCharacter();
    Enter(1);
    WaitForScene("Story");
}

TEST_F(Stories, ABarOverOneShowsHowMuchIsThere) {
    Play();
    Offer();
    Enter(1);
    WaitForScene("Story");
    auto bar = Node::FindActive("StoryRoot")->FindInTree("StoryLoading")->Get<StoryLoading>();
    bar->node->SetActive(true);
    bar->Value = .5;
    Loop::Run(60);
    EXPECT_EQ(bar->LoadingText->text, "Loading 50%");
    EXPECT_NEAR(bar->Newloading->AnchoredPosition().x, 0, 1) << "half of the way";
    StoryLoading::m_Destroy = true;
    Loop::Run(2);
    EXPECT_FALSE(bar);
}

TEST_F(Stories, AFightBeginsWithoutAStoryThatDoesNotCome) {
    Play();
    Offer();
    servers.game.injectedFaults.assign(3, {"Load_Orvane_Story", sandbox::Fault::None, 200, "no story"});
    Enter(1);
    WaitForWave();
    errors.clear();
}

TEST_F(Stories, AFightDoesNotWaitForALineThatHangs) {
    Play();
    Offer();
    servers.game.injectedFaults = {{"Load_Orvane_Story", sandbox::Fault::Silence}};
    double before = Time::RealSecondsSinceStart();
    Enter(1);
    WaitForWave();
    EXPECT_LT(Time::RealSecondsSinceStart() - before, 25) << "a request that is not answered lasts longer";
}

TEST_F(Stories, OneThatComesTooLateCallsNobodyBackIntoPlay) {
    Play();
    Offer();
    for (auto leave : {LeavePlay::Go, LeavePlay::GoWithoutSaving}) {
        SCOPED_TRACE(leave == LeavePlay::Go);
        servers.game.injectedFaults = {{"Load_Orvane_Story", sandbox::Fault::Silence}};
        Enter(1);
        Loop::Run(60);
        leave(LeavePlay::To::Characters);
        WaitForScene("CharacterSelect");
        Loop::Run(60 * 10);
        EXPECT_EQ(Scenes::Active(), "CharacterSelect");
        servers.game.injectedFaults.clear();
        WaitForCharacterSelect();
        Tap("StartButton");
        WaitForVillage();
        Offer();
    }
}

TEST_F(Stories, AFightFollowsASkippedOneThoughItsMonstersAreStillOnTheirWay) {
    Play();
    Offer();
    HttpTimeouts::defaultTotalSeconds = 3;
    servers.game.injectedFaults = {{"renew_midSpawn_Monster", sandbox::Fault::Silence}};
    Enter(1);
    WaitForScene("Story");
    Tap("SkipButton");
    Tap("YesButton");
    WaitForWave();
}

TEST_F(Stories, OneFollowsTheLastStageOfAMapAndCanBeSkipped) {
    PlayAs("rich");
    Offer();
    Enter(14);
    WaitForWave();
    float volume = SoundManager::BGMVolume();
    SetisAutoPlay(true);
    WaitToSee("SkipButton");
    SetisAutoPlay(false);
    EXPECT_EQ(Scenes::Active(), "Forest") << "it lies over the stage";
    ReadOn();
    for (bool asks : {true, false}) {
        Input::Press("Escape");
        EXPECT_EQ(bool(Node::FindActive("YesButton")), asks);
    }
    ReadOn();  // the question has not stopped the story
    Tap("SkipButton");
    Tap("YesButton");
    WaitToSee("StageClearPanel");
    EXPECT_FALSE(Node::FindActive("SkipButton"));
    EXPECT_EQ(SoundManager::BGMVolume(), volume);
}

TEST_F(Stories, WhoWaitsForTheOneAfterAStageReadsSoAndSeesTheStage) {
    PlayAs("rich");
    Offer();
    Enter(14);
    WaitForWave();
    servers.game.injectedFaults = {{"Load_Orvane_Story", sandbox::Fault::Silence}};
    SetisAutoPlay(true);
    WaitFor("the sign that the game waits", Connecting::IsAnyActive);
    SetisAutoPlay(false);
    EXPECT_EQ(Node::FindActive("StoryRoot")->Get<CanvasGroup>()->alpha, 0) << "its portraits are still empty";
    WaitToSee("StageClearPanel");
}

TEST_F(Stories, OneFollowsWhatCompanionsHaveWonForWhoLiesOnTheGround) {
    PlayAs("rich");
    Offer();
    Enter(14);
    WaitForWave();
    CurHp = 0;
    PlayerControlEvent::playerControlEvent()->Die(true, true);
    WaitToSee("GameOverPanel");
    GeneratorParent::forestGenerator->End(true);
    Loop::Run(2);
    EXPECT_FALSE(Node::FindActive("GameOverPanel")) << "whoever went home now would have cleared nothing";
    WaitToSee("SkipButton");
}

TEST_F(Stories, TheIntroLeadsToTheVillageByItselfAndIsSeenOnce) {
    sandbox::newcomerGuideEnabled = true;
    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("Intro");
    EXPECT_EQ(servers.game.asked["LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info"], 0)
        << "its data come behind it";
    auto words = [] { return Node::FindActive("ContentsText")->Get<Text>()->text; };
    WaitFor("somebody who speaks", [&] { return !words().empty(); });
    EXPECT_EQ(words(), Localization::Localize("무슨 일이야?"));
    auto place = [](const char* who) { return SceneView::MiddleOnScreen(*Node::FindActive(who)).x; };
    EXPECT_GT(place("Foe"), screenWidth) << "whoever strikes the character down has yet to come";
    WaitFor("the monster's words", [&] { return words().starts_with("<color=#FF7F00FF>"); });
    EXPECT_LT(place("Foe"), screenWidth);
    EXPECT_LT(place("Guardian"), 0) << "she comes when all seems lost";
    auto skip = [] { return SceneView::MiddleOnScreen(*Node::FindActive("Skip")).y; };
    float rests = skip();
    Input::Tap("Anywhere");
    Loop::Run(7);
    EXPECT_GT(skip(), rests) << "it hops, as whoever taps looks for a way on";
    WaitForScene("Lobby");
    EXPECT_EQ(Character().intro, 1);
}

TEST_F(World, AComicLiesOverTheTitleAndTurnsItsPages) {
    Settings::SetInt("PatchVersion", 0);
    ScopedValue market(const_cast<BuildData&>(BuildData::Instance()).locate, BuildData::LocateType::Thailand);
    servers.game.injectedFaults = {{"Game_Initial_Data", sandbox::Fault::Close}};
    WaitToSee("exitButton");  // still no connection, so there are no translated texts
    WaitToSee("Comic");
    auto words = [] { return Node::FindActive("m_pText")->Get<Text>()->text; };
    std::string first = words();
    EXPECT_EQ(first.find("lantern"), first.npos) << "it speaks the player's language";
    for (int page = 0; page < 3; page++) {
        Tap("Comic/Right");
        Loop::Run(2);
        EXPECT_EQ(words() == first, page == 2) << "behind the last one comes the first";
    }
    Loop::Run(60 * 9);
    Tap("Comic/Right");
    Tap("Comic/Left");
    Loop::Run(60 * 9);
    EXPECT_EQ(words(), first) << "who turns a page has time to read it";
    WaitFor("the next page by itself", [&] { return words() != first; });
    Input::Swipe({300, 400}, {900, 400});
    EXPECT_EQ(words(), first) << "a finger turns back";
    Input::Swipe({900, 400}, {300, 400});
    EXPECT_NE(words(), first);
    Ref<Node> comic = Node::FindActive("Comic");
    for (bool byKey : {true, false}) {
        comic->SetActive(true);
        if (byKey)
            Input::Press("Escape", 2);
        else
            Tap("Comic");
        Loop::Run(2);
        EXPECT_FALSE(Node::FindActive("Comic")) << byKey;
    }
    SignInAsGuest();
    EXPECT_EQ(Settings::GetInt("PatchVersion", 0), 1);
}

TEST_F(World, TheLogoIsThatOfTheCountry) {
    ScopedValue market(const_cast<BuildData&>(BuildData::Instance()).locate, BuildData::LocateType::Taiwan);
    WaitToSee("Logo");
    EXPECT_EQ(Node::FindActive("Logo")->Get<SkeletonAnimation>()->skeleton, "TaiwanLogo");
}
