// What greets whoever comes to the village: one after the other, and few.
#include "game/flow/hub/Greetings.h"

#include "game/core/runtime/Endings.h"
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
        Greetings::wanted = sandbox::newcomersAreLed = false;
        Playing::TearDown();
    }
    // Closes each, until nothing greets any more.
    Windows Arrive() {
        Windows seen;
        WaitForVillage();
        auto& open = UIScreenManager::Instance()->GetActiveScreenList();
        WaitFor("the greetings to end", [&] {
            if (open.Count() < 2) return !Greetings::underWay;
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
        Files::Write(Files::InData("device.id"), sandbox::Residents::PhoneOf(resident));
        StartAnew();
        SignInAsGuest();
        Greetings::wanted = true;
        Tap("StartButton");
        return Arrive();
    }
    Windows ComeBack() {
        Ways::To("Lobby");  // as after a fight
        WaitForScene("LoadingScreen");
        return Arrive();
    }
};

TEST_F(Greeted, ByThreeOnTheDaysFirstArrivalAndLaterByOne) {
    for (auto who : {"traveller", "rich"}) {
        SCOPED_TRACE(who);
        EXPECT_EQ(SignIn(who), (Windows{"DailyRewardsPanel", "LevelUpRewardPnel", "EventPanel"}));
        EXPECT_EQ(SignIn(who), (Windows{"LevelUpRewardPnel"}));
        Tap("diaBenefitButton"), WaitToSee("Row0/Claim");  // who has seen the gifts needs no word
        UIScreenManager::Instance()->AllBack();
        EXPECT_EQ(ComeBack(), (Windows{"EventBannerSlidePanel"}));
        EXPECT_EQ(ComeBack(), (Windows{}));
    }
}

TEST_F(Greeted, ByNothingMoreOnceALostLineIsBack) {
    for (auto& greetings : {Windows{"DailyRewardsPanel", "LevelUpRewardPnel", "EventPanel"}, {"LevelUpRewardPnel"}}) {
        EXPECT_EQ(SignIn("rich"), greetings);
        RoomClient::Game().Disconnect();
        WaitFor("the loss", [] { return !RoomClient::Game().GetRoom(); });
        WaitFor("the village's room again", [] { return RoomClient::Game().GetRoom(); });
        Loop::Run(60);
        EXPECT_EQ(Arrive(), (Windows{}));
    }
}

TEST_F(Greeted, ByNothingWhileTheGuideLeads) {
    sandbox::newcomersAreLed = true;
    SignInAsGuest();
    Greetings::wanted = true;
    MakeCharacter("Marigold");
    Tap("Skip");  // the intro
    WaitToSee("TutorialPanel");
    EXPECT_FALSE(Greetings::underWay);
    Endings::OfCharacter(true), StartAnew();  // the day's gift waits for the end of the guide, whenever that is
    SignInAsGuest();
    Greetings::wanted = true;
    Tap("StartButton");
    WaitToSee("TutorialPanel");
    Tap("TutorialPanel/panel/Skip");
    Tap("SkipGuide"), Tap("YesButton");
    WaitForScene("LoadingScreen");
    EXPECT_EQ(Arrive(), (Windows{"DailyRewardsPanel", "AttendenceEventPanel"}));
    EXPECT_EQ(ComeBack(), (Windows{}));
}
