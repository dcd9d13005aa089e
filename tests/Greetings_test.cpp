// The panels that open by themselves when a player comes to the village: one after the other, and only a few.
#include "game/flow/hub/Greetings.h"

#include "game/core/runtime/StateResets.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/Ways.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/Entry.h"
#include "tests/Playing.h"

using namespace Hands;
using Windows = std::vector<std::string>;

struct Greeted : Playing {
    void TearDown() override {
        Greetings::isEnabled = sandbox::newcomerGuideEnabled = false;
        Playing::TearDown();
    }
    // Closes the greetings one by one, and returns the names of their panels.
    Windows CloseGreetings() {
        Windows seen;
        WaitForVillage();
        auto& open = UIScreenManager::Instance()->GetActiveScreenList();
        WaitFor("the greetings to end", [&] {
            if (open.Count() < 2) return !Greetings::isRunning;
            if (open[0]->ScreenName().starts_with("LoadingWindow")) return false;
            EXPECT_EQ(open.Count(), 2) << open[0]->ScreenName() << " lies over " << open[1]->ScreenName();
            seen.push_back(open[0]->ScreenName());
            Loop::Run(40);
            Input::Press("Escape");
            Loop::Run(20);
            return false;
        });
        return seen;
    }
    Windows SignIn(const std::string& resident) {
        Files::Write(Files::DataPath("device.id"), sandbox::SamplePlayers::DeviceIdOf(resident));
        RestartGame();
        SignInAsGuest();
        Greetings::isEnabled = true;
        Tap("StartButton");
        return CloseGreetings();
    }
    Windows ReturnToVillage() {
        Ways::To("Lobby");  // as after a fight
        WaitForScene("LoadingScreen");
        return CloseGreetings();
    }
};

TEST_F(Greeted, ByThreeOnTheDaysFirstArrivalAndLaterByOne) {
    for (auto who : {"traveller", "rich"}) {
        SCOPED_TRACE(who);
        EXPECT_EQ(SignIn(who), (Windows{"DailyRewardsPanel", "LevelUpRewardPnel", "EventPanel"}));
        EXPECT_EQ(SignIn(who), (Windows{"LevelUpRewardPnel"}));
        // after a look at the gifts, they are not announced again
        Tap("diaBenefitButton");
        WaitToSee("Row0/Claim");
        UIScreenManager::Instance()->AllBack();
        EXPECT_EQ(ReturnToVillage(), (Windows{"EventBannerSlidePanel"}));
        EXPECT_EQ(ReturnToVillage(), (Windows{}));
    }
}

TEST_F(Greeted, ByNothingMoreOnceALostLineIsBack) {
    for (auto& greetings : {Windows{"DailyRewardsPanel", "LevelUpRewardPnel", "EventPanel"}, {"LevelUpRewardPnel"}}) {
        EXPECT_EQ(SignIn("rich"), greetings);
        RoomClient::Game().Disconnect();
        WaitFor("the loss", [] { return !RoomClient::Game().GetRoom(); });
        WaitFor("the village's room again", [] { return RoomClient::Game().GetRoom(); });
        Loop::Run(60);
        EXPECT_EQ(CloseGreetings(), (Windows{}));
    }
}

TEST_F(Greeted, ByNothingWhileTheGuideLeads) {
    sandbox::newcomerGuideEnabled = true;
    SignInAsGuest();
    Greetings::isEnabled = true;
    MakeCharacter("Marigold");
    Tap("Skip");  // the intro
    WaitToSee("TutorialPanel");
    EXPECT_FALSE(Greetings::isRunning);
    // the day's gift comes after the guide, even if the game was started again meanwhile
    StateResets::RunCharacterResets(true);
    RestartGame();
    SignInAsGuest();
    Greetings::isEnabled = true;
    Tap("StartButton");
    WaitToSee("TutorialPanel");
    Tap("TutorialPanel/panel/Skip");
    Tap("SkipGuide");
    Tap("YesButton");
    WaitForScene("LoadingScreen");
    EXPECT_EQ(CloseGreetings(), (Windows{"DailyRewardsPanel", "AttendenceEventPanel"}));
    EXPECT_EQ(ReturnToVillage(), (Windows{}));
}
