// Events as players meet them, from the village's button on.
#include "engine/core/Time.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/battle/player/Greetings.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/events/EventBannerSlideScreen.h"
#include "game/events/EventManager.h"
#include "game/events/EventScreens.h"
#include "game/flow/Ways.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/social/daily/DailyRewardsScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/items/Deal.h"
#include "sandbox/social/Mails.h"
#include "tests/Playing.h"

using namespace Hands;
using namespace GameInformation;
using sandbox::Belongings;

struct EventPanels : Playing {
    void TearDown() override {
        sandbox::Deal::fate = 0, Greetings::wanted = false;
        Playing::TearDown();
    }
    void Open(int event) {
        PlayAs("rich");
        Tap("rouletteEventButton");
        Tap("Row" + std::to_string(event) + "/Open");
    }
    static constexpr const char* prizes = "DynamicMultiImagePopUpPanelForEvent";
    static void CloseRewards() {
        WaitToSee(prizes);
        Loop::Run(20);
        Input::Tap(prizes + std::string("/window/Confirm"));
        WaitFor("the window to close", [] { return !Node::FindActive(prizes); });
    }
    int Held(int kind) { return Belongings::Of(servers.store, Character()).Held(kind); }
    bool HasCostume(int kind) {
        auto costumes = Belongings::Of(servers.store, Character()).costumes;
        return std::ranges::find(costumes, kind, &sandbox::OwnedCostume::kind) != costumes.end();
    }
};

TEST_F(EventPanels, ADayOfTheFairBringsCoinsAndCoinsBuy) {
    constexpr int coin = 935, potion = 253, dayCoins = 5, price = 3;
    Open(0);
    WaitToSee("ItemExchangeEventPanel");
    int coins = Held(coin), potions = Held(potion);
    Tap("Tab1"), Tap("Row1/Take");  // today's
    Tap("OkayButton");
    EXPECT_EQ(Held(coin), coins + dayCoins);
    EXPECT_TRUE(EventAlarmCheck) << "for yesterday's";
    Input::Tap("Row1/Take");  // had already
    Loop::Run(60);
    EXPECT_EQ(Held(coin), coins + dayCoins);
    Tap("Tab0"), Tap("Row0/Take");
    EXPECT_EQ(Message(), "The exchange was successful.");
    EXPECT_EQ(Held(coin), coins + dayCoins - price);
    EXPECT_EQ(Held(potion), potions + 10);
    EXPECT_EQ(InventoryDataHandler::Instance().Held(coin), coins + dayCoins - price);
    Tap("OkayButton");
    for (const char* said :
         {"The exchange was successful.", "The exchange was successful.", "You have exceeded the exchange limit."}) {
        Tap("Row3/Take");
        EXPECT_EQ(Message(), said);
        Tap("OkayButton");
    }
}

TEST_F(EventPanels, TheFairCanOfferOtherThingsFromOneExchangeToTheNext) {
    Open(0);
    WaitToSee("Row1/Take");
    servers.game.troubles = {{"EventExecute", sandbox::Fault::None, 200, R"({"eventExecute":{"retCode":1,"buyCount":1,
        "EventInfoList":{"Id":94,"Type":2,"Info":{"screenName":"ItemExchangeEventPanel"},"List":[
            {"PairID":9,"PairType":0,"ChNum":-1,"EquipmentID":935,"EquipmentName":"Event Coin","ItemCount":1,"InventoryTypeID":5},
            {"PairID":9,"PairType":1,"ChNum":-1,"EquipmentID":601,"EquipmentName":"Iron Ore","ItemCount":2,"InventoryTypeID":5}]},
        "EventInfoUser":{"Id":94,"UserInfo":[{"PairID":9,"buyCount":1,"LimitBuy":8}]}}})"}};
    Tap("Row0/Take"), Tap("OkayButton");
    WaitFor("the only offer", [] { return Node::FindActive("Row0/Left")->Get<Text>()->text == "7 remaining"; });
    EXPECT_FALSE(Node::FindActive("Row1/Left"));
}

TEST_F(EventPanels, TheWheelTakesACoinForEachTurnAndDinaJoinsOnce) {
    constexpr int coin = 701, dina = 439;
    List<std::string> reports;
    LogWatcher others = SetLogWatcher({});
    SetLogWatcher([&](bool isError, std::string_view line) {
        if (auto at = line.find("Event_3 "); at != line.npos) reports.Add(std::string(line.substr(at)));
        return others && others(isError, line);
    });
    Open(1);
    WaitToSee("SpinButton");
    int coins = Held(coin);
    Tap("multiTimesToggle");
    servers.game.troubles = {{"eventPlayRoulette", sandbox::Fault::CutShort}};  // the answer is lost once
    Tap("SpinButton");
    WaitFor("the prizes", [] { return Node::FindActive(prizes) || Node::FindActive("EventPopUpScreen"); });
    EXPECT_EQ(Held(coin), coins - 10);
    Node::FindActive(prizes) ? CloseRewards() : Tap("OkButton");
    auto companions = [&] {
        auto all = Belongings::Of(servers.store, Character()).companions;
        return std::ranges::count(all, dina, &sandbox::OwnedCompanion::kind);
    };
    auto before = companions();
    Tap("petExButton"), CloseRewards(), Tap("OkayButton");
    EXPECT_EQ(companions(), before + 1);
    Input::Tap("petExButton");
    Loop::Run(60);
    EXPECT_EQ(companions(), before + 1);

    auto own = Belongings::Of(servers.store, Character());
    for (auto& one : own.companions) one.place = one.kind == dina ? 1 : 0;
    own.Save(servers.store, Character());
    Tap("petEvolButton");
    EXPECT_EQ(Message(), "Things and companions in use cannot be exchanged.");
    EXPECT_EQ(reports, (List<std::string>{"Event_3 type=1", "Event_3 type=2"}));
    SetLogWatcher(others);
    errors.clear();
}

TEST_F(EventPanels, ATurnWhileTheLineHangsIsPaidOnce) {
    constexpr int coin = 701;
    Open(1);
    WaitToSee("SpinButton");
    Loop::Run(30);
    int coins = Held(coin);
    Loop::Off(poll);  // the servers stand still
    Input::Tap("SpinButton");
    WaitToSee("LoadingWindowPanel2");  // over all that could be tapped again
    UIScreenManager::Instance()->Back(1);
    WaitFor("a while", [until = Time::Real() + 6] { return Time::Real() > until; });
    EXPECT_TRUE(Node::FindActive("SpinButton")) << "nobody leaves a turn under way";
    poll = Loop::On(Loop::Phase::Deliver, [this] { servers.Poll(); });
    WaitFor("what it brings", [] { return Node::FindActive(prizes) || Node::FindActive("EventPopUpScreen"); });
    Node::FindActive(prizes) ? CloseRewards() : Tap("OkButton");
    Loop::Run(60);
    EXPECT_EQ(Held(coin), coins - 1);
    EXPECT_FALSE(Node::FindActive(prizes) || Node::FindActive("EventPopUpScreen"));
    errors.clear();
}

TEST_F(EventPanels, AWheelThatIsGoneDoesNotStayOpen) {
    PlayAs("rich");
    Refuse("EventRouletteCheck", "eventRouletteCheck");
    Tap("rouletteEventButton"), Tap("Row1/Open"), Tap("OkayButton");
    WaitFor("it to close", [] { return !Node::FindActive("SpinButton"); });
}

TEST_F(EventPanels, AChestIsOpenedForEventItemsAndABroomIsOnlyGoneOnceItIsBetter) {
    constexpr int oldBroom = 1115, betterBroom = 1116;
    Open(2);
    Tap("Chests");
    WaitToSee("MegaEventLotteryScreen");
    int items = Character().eventItems;
    Tap("oneTimeButton");
    CloseRewards();
    EXPECT_EQ(Character().eventItems, items - 10);
    Tap("ToBroom");
    bool hadBetter = HasCostume(betterBroom);
    sandbox::Deal::fate = -1;
    Tap("exchangeItemButton1");
    EXPECT_EQ(Message(), "The broom stayed as it was.");
    EXPECT_TRUE(HasCostume(oldBroom));
    EXPECT_EQ(HasCostume(betterBroom), hadBetter);
    Tap("OkButton");
    sandbox::Deal::fate = 1;
    Tap("exchangeItemButton1");
    CloseRewards();
    EXPECT_TRUE(HasCostume(betterBroom));
    Tap("MegaEventExchangeScreen/Window/CloseButton");  // past the chests and the list
    WaitFor("the village", [] { return UIScreenManager::Instance()->GetActiveScreenList().Count() == 1; });
}

TEST_F(EventPanels, OthersBearAFlowerOnSundaysOnly) {
    constexpr int sunday = 27, noon = 12, holiday = 8;  // in December 2026
    Play();
    for (int day : {sunday - 1, sunday, sunday + 1}) {
        DateTime::SetClock([start = DateTime::Of(2026, 12, day, noon), since = Time::Real()] {
            return start.AddSeconds(Time::Real() - since);
        });
        StartAnew();
        GoOn();
        auto icon = EventManager::Instance().GetEventData<HolidayIconEventDataHandler>(holiday);
        ASSERT_TRUE(icon);
        EXPECT_EQ(icon->IconName(), day == sunday ? "holiday_flower" : "") << day;
    }
}

TEST_F(EventPanels, AnEmptiedChestLeadsToTheNextOneAndBackToIt) {
    PlayAs("rich");
    auto counters = sandbox::Counters::Of(servers.store, Character());
    for (auto [prize, taken] : {std::pair("chest/0/0", 1), {"chest/0/1", 4}, {"chest/0/2", 7}, {"chest/0/3", 7}})
        counters[prize] = taken;  // one of 20 is left
    counters.Save(servers.store, Character());
    Tap("rouletteEventButton"), Tap("Row2/Open"), Tap("Chests");
    WaitToSee("Row0");
    auto title = [] { return Node::FindActive("MegaEventLotteryScreen/Window/Title")->Get<Text>()->text; };
    EXPECT_EQ(title(), "Chest 1/3");
    EXPECT_FALSE(Node::FindActive("tenTimesButton")->Get<Button>()->interactable);
    Tap("oneTimeButton");
    CloseRewards();
    WaitFor("the next chest", [&] { return title() == "Chest 2/3"; });
    Tap("leftArrowButton");
    EXPECT_EQ(title(), "Chest 1/3");
    EXPECT_TRUE(Node::FindActive("Row0/Out"));
    EXPECT_FALSE(Node::FindActive("oneTimeButton")->Get<Button>()->interactable);
    EXPECT_TRUE(Node::FindActive("rightArrowButton"));
}

TEST_F(EventPanels, WhatElseAChestCostsIsShownOneAfterTheOther) {
    Open(2);
    servers.game.troubles = {{"GachaPoolList", sandbox::Fault::None, 200, R"({"gachaPoolList":{"retCode":1,
        "totalPoolCount":2,"poolList":[{"poolIdx":1,"items":[{"inventoryType":5,"Equipment_Name":"Iron Ore",
            "itemCount":1,"gachaCount":3,"maxGachaCount":3,"gradeLevel":0},{"inventoryType":5,"gradeLevel":2,
            "Equipment_Name":"Seashell","itemCount":1,"gachaCount":0,"maxGachaCount":3}]}],
        "needItems":[{"group":[[{"Equipment_Name":"Seashell","itemCount":30}],[{"Equipment_Name":"Starfish"}]]}]}})"}};
    Tap("Chests");
    WaitToSee("Row1");
    auto text = [](const char* name) { return Node::FindActive(name)->Get<Text>()->text; };
    auto picture = [] { return Node::FindActive("materialItemImage")->Get<Image>()->sprite; };
    EXPECT_EQ(text("Row0/Grade") + text("Row1/Left") + text("oneTimeButtonText"), "Rare3/3× 30");
    EXPECT_FALSE(Node::FindActive("tenTimesButton")->Get<Button>()->interactable);
    for (const char* material : {"Seashell", "Starfish", "Seashell"}) {
        EXPECT_EQ(picture(), Sprites::Find("materialbundle", material));
        Tap("nextMaterialButton");
    }
}

TEST_F(EventPanels, ACouponBringsALetterOnceToAnAccount) {
    auto use = [&](const char* number) {
        Tap("settingsButton"), Tap("Account"), Tap("m_pInputField");
        Input::Type(number);
        Tap("SendCoupon");
        std::string said = Message();
        Tap("OkayButton");
        UIScreenManager::Instance()->AllBack();
        Loop::Run(30);
        return said;
    };
    auto letters = [&] { return sandbox::Mails::In(servers.store, Character(), false).size(); };
    Play();
    auto before = letters();
    EXPECT_EQ(use("lanterns"), "This number is wrong.\nPlease check it.");
    EXPECT_EQ(use("lantern"), "Look into your mail.");
    EXPECT_EQ(letters(), before + 1);
    constexpr const char* used = "This number has been used already.\nPlease check it.";
    EXPECT_EQ(use("LANTERN"), used);
    Tap("settingsButton"), Tap("Account"), Tap("Characters"), Tap("YesButton");
    WaitForScene("CharacterSelect");
    Tap("/UiRoot/Right");
    MakeCharacter("Rowan");
    WaitForVillage();
    EXPECT_EQ(use("lantern"), used);
}

TEST_F(EventPanels, OfTwoEventsThatCountDaysBothGreet) {
    PlayAs("rich");
    auto days = [](int done) {
        std::string user = R"({"UserInfo":[)";
        for (int i = 0; i < done; i++) user += i ? R"(,{"CanReward":1})" : R"({"CanReward":1})";
        return user + "]";
    };
    const char* info = R"([{"Id":93,"Type":1,"Info":{"screenName":"AttendenceEventPanel","Date":7}},
                           {"Id":94,"Type":1,"Info":{"screenName":"AttendenceEventPanel","Date":7}}])";
    std::string users = "[" + days(2) + R"(,"Id":93},)" + days(5) + R"(,"Id":94}])";
    EventManager::Instance().SetEventData(JSONNode::Parse(info), JSONNode::Parse(users), JSONNode::Parse("[]"));
    auto stamps = [] {
        auto screen = UIScreenManager::Instance()->Open<AttendenceEventScreen>("AttendenceEventPanel");
        return !screen ? 0 : int(std::ranges::count_if(screen->attendenceCheckImages, [](auto& mark) {
            return mark->ActiveSelf();
        }));
    };
    EXPECT_TRUE(DailyRewardsScreen::ShowNext());
    for (int done : {2, 5}) {
        WaitFor("its days", [&] { return stamps() == done; });
        Tap("AttendenceEventPanel/Window/CloseButton");
    }
    WaitFor("the end", [] { return !Node::FindActive("AttendenceEventPanel"); });
}

TEST_F(EventPanels, TheFourthDayGreetsWithEachThingAfterTheOther) {
    Play();
    auto account = servers.store.All<sandbox::Account>().at(0);
    auto character = Character();
    character.days = 3, character.lastDay = "", character.level = 1;
    sandbox::Players::Save(servers.store, account, character);
    StartAnew();
    SignInAsGuest();
    Greetings::wanted = true;
    Tap("StartButton");
    WaitForScene("Lobby");
    Tap("DailyRewardsPanel/Window/CloseButton");
    WaitToSee("EventPanel");  // the news
    Loop::Run(30);
    Tap("rightArrowButton"), WaitToSee("rankButton");
    Tap("todayToggle"), Tap("EventPanel/Window/exitButton");
    Tap("AttendenceEventPanel/Window/CloseButton");
    auto comeBack = [] {
        WaitFor("the greetings to end", [] { return !Greetings::underWay; });
        Ways::To("Lobby");
        WaitForScene("LoadingScreen");
        WaitForScene("Lobby");
    };
    comeBack();
    Tap("SpecialEventPanel/Window/CloseButton");
    comeBack();
    WaitToSee("EventBannerSlidePanel");
    Tap("todayToggle"), Tap("exitButton");
    WaitToSee("surveyPanel");
    int diamonds = PlayerGem();
    Tap("Send");
    EXPECT_EQ(Message(), "Please select one of the items.");
    Tap("OkayButton");
    Tap("Row1"), Tap("Send");
    EXPECT_EQ(Message(), "Acquired 20 diamonds.");
    EXPECT_EQ(PlayerGem(), diamonds + 20);
    EXPECT_EQ(EventBannerSlideScreen::Next(4), -1);
    Tap("OkayButton");
    Tap("rouletteEventButton"), Tap("Row3/Open"), Tap("Visit");  // the gift that was put off
    WaitFor("it, and its row to go", [&] { return PlayerGem() == diamonds + 40 && !Node::FindActive("Row3/Open"); });

    Settings::Save();  // as within a second
    StartAnew();
    SignInAsGuest();
    Greetings::wanted = true;
    Tap("StartButton");
    WaitForScene("Lobby");
    for (int frames = 0; frames < 400; frames += 10) {  // what was seen or hidden today greets nobody again
        Loop::Run(10);
        for (const char* panel : {"AttendenceEventPanel", "SpecialEventPanel", "EventPanel", "EventBannerSlidePanel"})
            ASSERT_FALSE(Node::FindActive(panel)) << panel;
    }
}
