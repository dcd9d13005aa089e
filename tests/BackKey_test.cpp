// The phone's back key in the village: each press closes one thing, the innermost first.
#include "game/ui/BackKey.h"

#include "game/ui/UIScreenManager.h"
#include "tests/Playing.h"

using namespace Hands;

struct BackKeys : Playing {
    static void GoBack() {
        Input::Press("Escape", 2);
        Loop::Run(30);
    }
    static bool IsOpen(const char* panel) { return UIScreenManager::Instance()->IsVisible(panel); }
    static constexpr const char* question = "DynamicYesNoConfirmationPanel";
};

TEST_F(BackKeys, CloseAWindowWithinAPanelAndLeaveThePanel) {
    struct {
        List<const char*> way;
        const char *inside, *around;
    } cases[] = {
        {{"showHUDToggle", "Feats", "Tiers", "Category1", "Row0/Plus0"}, "browser", "TierCollectionPanel"},
        {{"showHUDToggle", "Feats", "FeatList", "Row0/Claim"}, "rewardPopup", "AchievementsRenewPanel"},
        {{"showHUDToggle", "Stats", "Grade2", "unlockUpgradeButton"}, "unlockInfoPanel", "CharacterReinforceScreen"},
        {{"showHUDToggle", "Smithy", "Accessories", "MenuAccessory/Make", "MenuAccessorySub/Accessories", "sellButton"},
         "inventoryBundleSellScreen",
         "BlacksmithAccessoryFabricationPanel"},
        {{"Bag", "Cell2", "sellButton", "Setting"}, "settingWindow", "inventoryBundleSellScreen"},
        {{"Bag", "Cell2", "sellButton", "Setting", "settingTierDropdown"}, "Options", "settingWindow"},
        {{"showHUDToggle", "Territory", "OccStage(Clone)"}, "sInfoPnl", "OccupationPanel"},
        {{"ChatButton"}, "ChatHUDPanel/window", "LobbyHUDPanel"}};
    PlayAs("rich");
    for (auto& one : cases) {
        for (auto& step : one.way) Tap(step);
        WaitToSee(one.inside);
        GoBack();
        EXPECT_FALSE(Node::FindActive(one.inside)) << one.inside;
        EXPECT_TRUE(Node::FindActive(one.around)) << one.inside;
        EXPECT_FALSE(IsOpen(question)) << one.inside;
        UIScreenManager::Instance()->AllBack();
        Loop::Run(30);
        if (one.way[0] == std::string("showHUDToggle")) Tap("showHUDToggle");  // closes the menu again
    }
}

TEST_F(BackKeys, LeaveAnInvitationToAPartyOpen) {
    Play();
    sandbox::Json told;
    told["user_name"] = "Bramble";
    GoBack();
    ASSERT_TRUE(IsOpen(question));
    servers.events.FindGuest(GameInformation::FinalUsername)->Emit("PARTY_INVITE", told);
    WaitToSee("PartyInvitePanel");
    GoBack();
    EXPECT_FALSE(IsOpen(question));
    EXPECT_TRUE(IsOpen("PartyInvitePanel"));
    GoBack();
    ASSERT_TRUE(IsOpen(question));
    EXPECT_FALSE(SceneView::IsTappable(*Node::FindActive("PartyInvitePanel/Reject"))) << "the question can be read";
    Tap("NoButton");
    Tap("PartyInvitePanel/Reject");
    WaitFor("its end", [] { return !IsOpen("PartyInvitePanel"); });
}

TEST_F(BackKeys, LeadOutOfAWaitThatDoesNotEnd) {
    constexpr const char* waits = "LoadingWindowPanel3";
    Play();
    Loop::Off(poll);  // from now on, the servers do not answer
    WaitFor("the window that waits", [] { return IsOpen(waits); });
    GoBack();
    EXPECT_FALSE(IsOpen(question)) << "it may be over in a moment";
    Loop::Run(180);
    ASSERT_TRUE(IsOpen(waits));
    GoBack();
    ASSERT_TRUE(IsOpen(question));
    Tap("NoButton");
    EXPECT_FALSE(IsOpen(question));
    poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
    errors.clear();
}
