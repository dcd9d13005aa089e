// A story before a stage and one after it: told once, and never in the way.
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/flow/hub/Portal.h"
#include "game/flow/story/StoryGenerator.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "sandbox/flow/Entry.h"
#include "tests/Playing.h"

using namespace Hands;
using namespace GameInformation;

struct Stories : Playing {
    void Offer() {  // tests are told none otherwise
        sandbox::newcomersAreLed = true;
        Wait(StoryGenerator::StoryChechk());
        sandbox::newcomersAreLed = false;
    }
    static void Enter(int stage) {
        WorldMapStage::Choose(stage, true);
        ChangeToScene(EToScene::FOREST);
        if (!WorldMapStartScreen::tellStory()) Scenes::Load("LoadingScreen");
    }
    static std::string Words() {
        auto words = Node::FindActive("ContentsText");
        return words ? words->Get<Text>()->text : "";
    }
    static void ReadOn() {  // the first tap shows all of a line, the next one goes on
        WaitFor("a line", [] { return !Words().empty(); });
        std::string before = Words();
        Input::Tap("TouchButton");
        Loop::Run(2);
        EXPECT_GT(Words().size(), before.size());
        Input::Tap("TouchButton");
        Loop::Run(2);
    }
};

TEST_F(Stories, OneIsReadBeforeItsStageAndOnlyOnce) {
    Play();
    Offer();
    Portal::PartyCheckAndGoToWorld();
    WaitForScene("WorldMap");
    Tap("Stage0");
    Tap("startObject");
    WaitForScene("Story");
    int lines = StoryGenerator::storyLines.Count();
    EXPECT_NE(StoryGenerator::storyLines.at(0).m_StoryString.find("Marigold"), std::string::npos);
    for (int i = 0; i < lines; i++) ReadOn();
    WaitForWave();
    EXPECT_FALSE(StoryGenerator::IsDue());
}

TEST_F(Stories, AFightBeginsWithoutAStoryThatDoesNotCome) {
    Play();
    Offer();
    servers.game.troubles.assign(3, {"Load_Orvane_Story", sandbox::Fault::None, 200, "no story"});
    Enter(0);
    WaitForWave();
    errors.clear();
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
    Tap("SkipButton");
    Tap("YesButton");
    WaitToSee("StageClearPanel");
    EXPECT_FALSE(Node::FindActive("SkipButton"));
    EXPECT_EQ(SoundManager::BGMVolume(), volume);
}
