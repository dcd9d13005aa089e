// What a player is given for missions, achievements, days and levels, each reached from the village.
#include "engine/core/Time.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/core/records/PlayerRewardData.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/flow/Ways.h"
#include "game/flow/hub/Greetings.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/rewards/Reward.h"
#include "game/social/daily/DailyRewardsScreen.h"
#include "game/social/quests/Quest.h"
#include "game/social/quests/QuestScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/social/Mails.h"
#include "tests/Playing.h"

using namespace Hands;
using namespace GameInformation;
using sandbox::Fault;

struct Gifts : Playing {
    void TearDown() override {
        Greetings::isEnabled = false;
        Playing::TearDown();
    }
    void Count(std::initializer_list<std::pair<const char*, int>> what) {
        auto counters = sandbox::Counters::Of(servers.store, Character());
        for (auto [name, count] : what) counters[name] = count;
        counters.Save(servers.store, Character());
    }
    // The next answer is lost: the game repeats the request, and must not get the reward twice.
    void LoseAnswer(const char* script) { servers.game.injectedFaults = {{script, Fault::CutShort}}; }
    static void TapRow(int row, const char* widget) {
        Loop::Run(20);
        Ref<Node> found = Node::FindActive("Row" + std::to_string(row));
        ASSERT_TRUE(found) << row;
        Input::Tap(found->FindInTree(widget));
    }
    static void CloseRewards() {
        WaitToSee("ObtainPanel");
        Loop::Run(20);
        Input::Tap("ObtainPanel/window/Confirm");
        WaitFor("the window to close", [] { return !Node::FindActive("ObtainPanel"); });
    }
};

TEST_F(Gifts, MissionsFillTheBarAndItsBoxesOpenOnce) {
    PlayAs("newcomer");
    Count({{"today/clears", 5}, {"today/maps", 1}});
    Tap("questButton");
    WaitToSee("Row0");
    for (int points : {10, 30, 50}) {  // claimable missions come first
        TapRow(0, "Do");
        WaitFor("the points", [&] { return Quest::points == points; });
        Loop::Run(20);
        EXPECT_FALSE(Node::FindActive("Row0/Do")) << "one tap too many must not hit another mission's button";
        WaitFor("the next mission to move up", [] { return bool(Node::FindActive("Row0/Do")); });
    }
    Input::Tap("Row0/Do");
    Loop::Run(20);
    EXPECT_TRUE(Node::FindActive("QuestScreenPanel")) << "a tap for the reward that has just left must not lead away";
    std::int64_t gold = playerGold;
    int stamina = GameInformation::PlayerStamina;
    Input::Tap("Box1");
    WaitToSee("DynamicErrorPanel");
    EXPECT_EQ(Message(), "You don't have enough points.");
    Tap("OkayButton");
    LoseAnswer("GetQuestReward");
    Tap("Box0");
    CloseRewards();
    EXPECT_GT(playerGold, gold);
    EXPECT_EQ(GameInformation::PlayerStamina, stamina + 5);
    EXPECT_TRUE(Quest::boxes[0].isGet);
    gold = playerGold;
    Loop::Run(20);
    Input::Tap("Box0");
    Loop::Run(60);
    EXPECT_EQ(playerGold, gold);
    errors.clear();
}

TEST_F(Gifts, EachBoxStandsWhereTheBarReachesItsPoints) {
    PlayAs("newcomer");
    Tap("questButton");
    WaitToSee("Box0");
    Quest::boxes = {{1, 20}, {2, 40}, {3, 60}, {4, 100}};
    Node::FindActive("QuestScreenPanel")->Get<QuestScreen>()->needsRedraw = true;
    Loop::Run(2);
    Node& bar = *Node::FindActive("dailyQuestSlider");
    auto place = [](const std::string& box) { return SceneView::MiddleOnScreen(*Node::FindActive(box)).x; };
    EXPECT_GT(place("Box3") - place("Box0"), bar.Size().x * .75f) << "four fifths of the bar";
    EXPECT_NEAR(place("Box1"), (place("Box0") + place("Box2")) / 2, 1);
    EXPECT_FALSE(Node::FindActive("Box4"));
}

TEST_F(Gifts, AFullBarCallsForNoFurtherMissions) {
    PlayAs("newcomer");
    Count({{"today/points", 90}, {"today/clears", 10}, {"today/box/1", 1}, {"today/box/2", 1}});
    Tap("questButton");
    WaitFor("the points", [] { return Quest::points == 90; });
    TapRow(0, "Do");
    WaitFor("the full bar", [] { return Quest::points == Quest::maxScore; });
    EXPECT_TRUE(ExistCompletedQuest) << "for the last box";
    Tap("Box2");
    CloseRewards();
    EXPECT_FALSE(ExistCompletedQuest);
}

TEST_F(Gifts, YesterdaysMissionsGiveWayToTodays) {
    constexpr double aDay = 86400;
    PlayAs("newcomer");
    Count({{"today/points", 50}, {"today/clears", 5}, {"today/mission/2", 1}});
    Tap("questButton");
    WaitFor("the points", [] { return Quest::points == 50; });
    DateTime::SetClock([later = DateTime::Now().AddSeconds(aDay), since = Time::RealSecondsSinceStart()] {
        return later.AddSeconds(Time::RealSecondsSinceStart() - since);
    });
    TapRow(0, "Do");
    EXPECT_EQ(Message(), "It's too late for this now.");
    Tap("OkayButton");
    WaitFor("the new day's", [] { return Quest::points == 0 && !Quest::missions[0].isGet; });
    Loop::Run(20);
    EXPECT_EQ(Node::FindActive("QuestScreenPanel")->FindInTree("scoreText")->Get<Text>()->text, "0");
}

TEST_F(Gifts, TheMarkOfYesterdaysMissionsGoesOutAtMidnight) {
    PlayAs("newcomer");
    Count({{"today/clears", 5}});
    Wait(Quest::CheckQuestAlarm());
    EXPECT_TRUE(ExistCompletedQuest);
    DateTime::SetClock([midnight = DateTime::Now().Date().AddDays(1), since = Time::RealSecondsSinceStart()] {
        return midnight.AddSeconds(Time::RealSecondsSinceStart() - since);
    });
    Loop::Run(30 * 60);
    EXPECT_FALSE(ExistCompletedQuest);
}

TEST_F(Gifts, AFeatPaysOnceAndTheCaptainsMarkGoesOut) {
    PlayAs("newcomer");
    Count({{"clears", 10}});
    Tap("showHUDToggle");
    Tap("Feats");
    WaitToSee("CaptainPanel");
    Tap("FeatList");
    WaitToSee("Row0");
    std::int64_t gold = playerGold;
    TapRow(0, "Claim");
    Loop::Run(20);
    LoseAnswer("AchievementReward");
    Tap("AchievementsRenewPanel/rewardPopup/Window/Confirm");
    WaitFor("the gold", [&] { return playerGold > gold; });
    gold = playerGold;
    Loop::Run(60);
    EXPECT_EQ(playerGold, gold);
    EXPECT_FALSE(GameInformation::existCompleteAchievement);
    EXPECT_FALSE(Node::FindActive("Row0")->FindInTree("Claim")->Active());
    errors.clear();
}

TEST_F(Gifts, TheCaptainLeadsBackToHisFirstPage) {
    PlayAs("rich");
    Tap("showHUDToggle");
    Tap("Feats");
    WaitToSee("CaptainPanel");
    struct Way {
        const char *there, *opened;
    };
    for (auto [there, opened] : {Way{"FeatList", "AchievementsRenewPanel"}, {"Tiers", "TierCollectionPanel"}}) {
        Tap(there);
        if (Node::FindActive("Category1")) Tap("Category1");
        WaitToSee(opened);
        Tap("firstPageButton");
        WaitToSee("InventorySystemPanel");
        EXPECT_FALSE(Node::FindActive(opened));
        EXPECT_TRUE(Node::FindActive("FeatList"));
    }
    Tap("FeatList");
    WaitToSee("AchievementsRenewPanel");
    Input::Press("Escape");
    Loop::Run(20);
    EXPECT_TRUE(Node::FindActive("FeatList"));
}

TEST_F(Gifts, AFullGroupOfTheCollectionStrengthensForGood) {
    constexpr int comet = 171, places = 5;
    PlayAs("rich");
    double gained =
        Character().gains[std::size_t(sandbox::Gain::Gold)] + Character().gains[std::size_t(sandbox::Gain::Experience)];
    Tap("showHUDToggle");
    Tap("Feats");
    WaitToSee("CaptainPanel");
    Tap("Tiers");
    Tap("Category1");
    WaitToSee("Row0");
    for (int place = 0; place < places; place++) {
        TapRow(0, ("Plus" + std::to_string(place)).c_str());
        WaitToSee("browser");
        Loop::Run(20);
        auto cells = Node::FindActive("browser")->GetAllInChildren<ItemSlotForDim>();
        ASSERT_FALSE(cells.empty()) << place;
        Input::Tap(cells[0]->node);
        EXPECT_NE(Message().find("7-star"), std::string::npos) << "what is given is named";
        LoseAnswer("collectionInsert");
        Tap("YesButton");
        WaitFor("it to be given", [] { return !Node::FindActive("browser"); });
    }
    auto own = sandbox::Belongings::Of(servers.store, Character());
    for (auto& piece : own.pieces) EXPECT_FALSE(piece.kind >= comet && piece.kind < comet + places && !piece.upgrade);
    double now =
        Character().gains[std::size_t(sandbox::Gain::Gold)] + Character().gains[std::size_t(sandbox::Gain::Experience)];
    EXPECT_NEAR(now, gained + .01, 1e-9);
    errors.clear();
}

TEST_F(Gifts, TheDaysGiftIsInThePurseAndItsStampFallsOnce) {
    constexpr int begins = 1000;
    Play();
    EXPECT_EQ(Character().days, 1);
    GameInformation::isReceivedToday = true;
    Tap("showHUDToggle");
    Tap("Attendance");
    WaitToSee("DailyRewardsPanel");
    WaitFor("the stamp", [] { return !GameInformation::isReceivedToday; });
    EXPECT_GT(playerGold, begins);
    auto marks = [] {
        int count = 0;
        for (Node* slot : Node::FindActive("DailyRewardsPanel")->FindInTree("list")->Children())
            count += slot->Find("Mark")->IsActiveIgnoringParents();
        return count;
    };
    EXPECT_EQ(marks(), 1);
    UIScreenManager::Instance()->AllBack();
    DailyRewardsScreen::attendCheckNum = 0;  // the last day of a round
    GameInformation::isReceivedToday = true;
    UIScreenManager::Instance()->Show("DailyRewardsPanel");
    WaitFor("the last stamp", [] { return !GameInformation::isReceivedToday; });
    EXPECT_EQ(marks(), DailyRewardsScreen::days);
}

// Greetings open one by one: the next one waits until the player has seen the reward of the last one.
TEST_F(Gifts, ALevelGreetsWithItsGift) {
    Files::Write(Files::DataPath("device.id"), sandbox::SamplePlayers::DeviceIdOf("rich"));
    SignInAsGuest();
    Greetings::isEnabled = true;
    Tap("StartButton");
    WaitForScene("Lobby");
    WaitToSee("DailyRewardsPanel");
    Loop::Run(30);
    Input::Tap("DailyRewardsPanel/Window/CloseButton");
    WaitToSee("LevelUpRewardPnel");
    Loop::Run(30);
    Input::Tap(Node::FindActive("LevelUpRewardPnel")->FindInTree("list")->GetInChildren<ItemSlot>()->node);
    WaitToSee("ItemDescriptionPanel");
    UIScreenManager::Instance()->ForceHide("ItemDescriptionPanel");
    Loop::Run(30);
    std::int64_t gold = playerGold;
    Input::Tap("LevelUpRewardPnel/window/Confirm");
    WaitToSee("ObtainPanel");
    Loop::Run(60);
    EXPECT_FALSE(Node::FindActive("EventPanel")) << "not before the gift has been seen";
    EXPECT_NEAR(double(playerGold - gold), 1650, 50) << "three stages of level 5, however late it is claimed";
    CloseRewards();
    WaitToSee("EventPanel");  // the news
    auto counters = sandbox::Counters::Of(servers.store, Character());
    EXPECT_EQ(counters["gift/levelList/1"], 1);
    EXPECT_EQ(counters["gift/levelList/2"], 0) << "it greets next time";
}

TEST_F(Gifts, ALevelsGiftTellsWhatItBringsNow) {
    constexpr int level = 9;
    PlayAs("newcomer");
    auto account = servers.store.All<sandbox::Account>().at(0);
    auto character = Character();
    // As when the player comes back from a fight.
    character.level = PlayerLevel = level;
    isReceivedToday = false;
    playerLvEvent = Greetings::isEnabled = true;
    sandbox::Players::Save(servers.store, account, character);
    Ways::To("Lobby");
    WaitForScene("LoadingScreen");
    std::int64_t gold = playerGold;
    Tap("LevelUpRewardPnel/window/Confirm");
    CloseRewards();
    EXPECT_EQ(playerGold - gold, rewardData.levelItemData[0].itemAmount[0]);
}

TEST_F(Gifts, ALevelsGiftIsClaimedOnce) {
    PlayAs("rich");
    Tap("diaBenefitButton");
    WaitToSee("Row0");
    auto label = [] { return Node::FindActive("Row0")->FindInTree("Label")->Get<Text>()->text; };
    int claimed = 0;
    for (; label() == "Claim"; claimed++) {  // the next claimable gift moves to the top
        std::int64_t gold = playerGold;
        TapRow(0, "Claim");
        CloseRewards();
        if (claimed == 0) EXPECT_GT(playerGold, gold);
        Loop::Run(20);
    }
    EXPECT_EQ(label(), "Claimed");
    auto counters = sandbox::Counters::Of(servers.store, Character());
    for (int gift = 1; gift <= claimed; gift++) EXPECT_EQ(counters["gift/levelList/" + std::to_string(gift)], 1);
    TapRow(0, "Claim");
    Loop::Run(60);
    EXPECT_FALSE(Node::FindActive("ObtainPanel"));
}

TEST_F(Gifts, WhatFindsNoRoomWaits) {
    constexpr int drawTicket = 854;
    PlayAs("rich");
    auto own = sandbox::Belongings::Of(servers.store, Character());
    own.materials = {own.New<sandbox::Owned>(servers.store, drawTicket)};
    own.Places(sandbox::MaterialBag) = 1;
    own.Save(servers.store, Character());
    Count({{"today/points", 100}});
    auto refused = [&](const char* counter) {
        WaitToSee("DynamicYesPopUpPanel");
        EXPECT_NE(Node::FindActive("DynamicYesPopUpPanel")->GetInChildren<Text>()->text, "");
        EXPECT_EQ(sandbox::Counters::Of(servers.store, Character())[counter], 0);
        UIScreenManager::Instance()->AllBack();
        Loop::Run(30);
    };
    Tap("questButton");
    WaitFor("the points", [] { return Quest::points == 100; });
    Tap("Box2");
    refused("today/box/3");
    Tap("diaBenefitButton");
    WaitToSee("Row2");
    TapRow(2, "Claim");
    refused("gift/levelList/3");
}

TEST_F(Gifts, ADaysGiftThatFindsNoRoomComesByLetter) {
    constexpr int drawTicket = 854, ofSnacks = 4;  // `ofSnacks`: the day whose gift is a material
    Play();
    auto account = servers.store.All<sandbox::Account>().at(0);
    auto character = Character();
    character.days = ofSnacks - 1;
    character.lastDay = character.seenDay = "";
    sandbox::Players::Save(servers.store, account, character);
    auto own = sandbox::Belongings::Of(servers.store, character);
    own.materials = {own.New<sandbox::Owned>(servers.store, drawTicket)};
    own.Places(sandbox::MaterialBag) = 1;
    own.Save(servers.store, character);
    RestartGame();
    ContinueWithCharacter();
    EXPECT_EQ(Character().days, ofSnacks);
    EXPECT_EQ(sandbox::Belongings::Of(servers.store, Character()).materials.size(), 1u);
    auto letters = sandbox::Mails::In(servers.store, Character(), false);
    auto letter = std::ranges::find(letters, "Attendance", &sandbox::Letter::title);
    ASSERT_NE(letter, letters.end());
    EXPECT_EQ(letter->parcel.amounts.size(), 1u);
}
