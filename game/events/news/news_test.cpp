// News, banners and a survey, which open by themselves in the village.
#include "game/core/Settings.h"
#include "game/core/state/Currency.h"
#include "game/events/EventPanels_test.h"
#include "game/events/news/EventBannerSlideScreen.h"
#include "game/flow/Ways.h"

using namespace Hands;
using namespace GameInformation;

TEST_F(EventPanels, TheFourthDayGreetsWithEachThingAfterTheOther) {
    Play();
    auto account = servers.store.All<sandbox::Account>().at(0);
    auto character = Character();
    character.days = 3;
    character.lastDay = character.seenDay = "";
    character.level = 1;
    sandbox::Players::Save(servers.store, account, character);
    RestartGame();
    SignInAsGuest();
    Greetings::isEnabled = true;
    Tap("StartButton");
    WaitForScene("Lobby");
    Tap("DailyRewardsPanel/Window/CloseButton");
    WaitToSee("EventPanel");  // the news
    Loop::Run(30);
    Tap("rightArrowButton");
    WaitToSee("rankButton");
    Tap("todayToggle");
    Tap("EventPanel/Window/exitButton");
    Tap("AttendenceEventPanel/Window/CloseButton");
    auto comeBack = [] {
        WaitFor("the greetings to end", [] { return !Greetings::isRunning; });
        Ways::To("Lobby");
        WaitForScene("LoadingScreen");
        WaitForScene("Lobby");
    };
    comeBack();
    Tap("SpecialEventPanel/Window/CloseButton");
    comeBack();
    WaitToSee("EventBannerSlidePanel");
    int banner = EventBannerSlideScreen::Next(0);
    Tap("todayToggle");
    Tap("exitButton");
    WaitToSee("surveyPanel");
    int diamonds = PlayerGem();
    Tap("Send");
    EXPECT_EQ(Message(), "Choose an answer first.");
    Tap("OkayButton");
    Tap("Row1");
    Tap("Send");
    EXPECT_EQ(Message(), "20 diamonds are yours.");
    EXPECT_EQ(PlayerGem(), diamonds + 20);
    EXPECT_EQ(EventBannerSlideScreen::Next(4), -1);
    EXPECT_NE(EventBannerSlideScreen::Next(0), banner);
    DateTime today = DateTime::Now();
    DateTime::SetClock([today] { return today.AddDays(-30); });
    EXPECT_EQ(EventBannerSlideScreen::Next(0), banner) << "the phone's clock was a month ahead";
    DateTime::SetClock([today] { return today; });
    Tap("OkayButton");
    // Claims the gift for a visit, whose panel was closed before.
    Tap("rouletteEventButton");
    Tap("Row3/Open");
    Tap("Visit");
    WaitFor("it, and its row to go", [&] { return PlayerGem() == diamonds + 40 && !Node::FindActive("Row3/Open"); });
    EXPECT_EQ(Message(), "20 diamonds are yours.");
    Tap("OkayButton");

    Settings::Save();  // the game itself saves them within a second
    RestartGame();
    SignInAsGuest();
    Greetings::isEnabled = true;
    Tap("StartButton");
    WaitForScene("Lobby");
    // Panels that the player has seen or hidden today do not open again.
    for (int frames = 0; frames < 400; frames += 10) {
        Loop::Run(10);
        for (const char* panel : {"AttendenceEventPanel", "SpecialEventPanel", "EventPanel", "EventBannerSlidePanel"})
            ASSERT_FALSE(Node::FindActive(panel)) << panel;
    }
}
