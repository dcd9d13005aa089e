#include "engine/ui/Graphics.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Records.h"
#include "game/social/achievements/older/AchievementsScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/Counters.h"
#include "tests/Playing.h"

using namespace Hands;

TEST(OlderAchievements, AreReadFromTheirLists) {
    auto join = [](List<std::string> fields) {
        std::string all;
        for (auto& field : fields) all += (all.empty() ? "" : "|") + field;
        return all;
    };
    std::string answer =
        join({"7,8", "Seven,Eight", "a,b", "12,3", "10,10", "0,0", "1,30", "1,2", "Gold,Gem", "500,10", "0,0",
              "0,0", ",",           ",",   ",",    ",",     ",",   ",",    ",",   ",",        ",",      ","});
    auto all = AchievementsManager::Read(answer, false);
    ASSERT_EQ(all.Count(), 2);
    EXPECT_EQ(all[0].achievementCurProgress, 10);
    EXPECT_EQ(all[0].achievementTotalProgress, 12);
    EXPECT_EQ(all[0].achievementState, Achievement::Reached);
    EXPECT_EQ(all[0].rewards, List<Reward>({{.kind = Reward::Gold, .name = "Gold", .count = 500}}));
    auto left = AchievementsManager::Read(answer, true);
    ASSERT_EQ(left.Count(), 1);
    EXPECT_EQ(left[0].achievementID, 8);
    EXPECT_THROW(AchievementsManager::Read("1|2|3", false), std::exception);
}

struct OlderAchievementsPanel : Playing {};
TEST_F(OlderAchievementsPanel, WhatWasReachedIsClaimedOnce) {
    PlayAs("rich");
    auto counters = sandbox::Counters::Of(servers.store, Character());
    counters["clears"] = 10;
    counters.Save(servers.store, Character());
    UIScreenManager::Instance()->Show("AchievementsPanel");
    auto gold = GameInformation::PlayerGold();
    Tap("Row0/Claim");
    WaitToSee("ObtainPanel");
    EXPECT_GT(GameInformation::PlayerGold(), gold);
    UIScreenManager::Instance()->CallScreen("ObtainPanel", "OnConfirmButtonClick");
    WaitToSee("Row0/Claimed");
    Tap("AchievementsPanel/Tab1");
    WaitFor("those that are left", [] { return !Node::FindActive("Row0/Claimed"); });
    Tap("AchievementsPanel/Friends");
    WaitToSee("FriendListPanel");
    EXPECT_FALSE(GameInformation::friendPlayersList.empty());
    EXPECT_FALSE(Node::FindActive("AchievementsPanel"));
}

TEST_F(OlderAchievementsPanel, ThePlainListIsChosenByHowFarTheyAre) {
    PlayAs("rich");
    auto counters = sandbox::Counters::Of(servers.store, Character());
    counters["clears"] = 10;
    counters.Save(servers.store, Character());
    GameInformation::AchievementsToNotify.clear();
    Wait(AchievementListener::OLD_Notify());
    EXPECT_TRUE(GameInformation::AchievementsToNotify.Contains("Clear 10 stages"));
    UIScreenManager::Instance()->Show("AchievementsStartPanel");
    auto panel = Node::FindActive("AchievementsStartPanel")->Get<AchievementsStartScreen>();
    WaitFor("the bars", [&] { return panel->TopBar->FillAmount() == 1; });
    auto begins = [](const char* view, const char* text) {
        Tap(view);
        WaitFor(text, [&] {
            auto row = Node::FindActive("Row0/Text");
            return row && row->Get<Text>()->text == text;
        });
        Tap("AchievementView/Quit");
    };
    Loop::Run(2);
    begins("View1", "10 / 100");
    begins("View2", "10 / 10");
}
