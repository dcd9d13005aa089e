// The events, opened by the village's event button as players do.
#include "engine/core/Time.h"
#include "engine/ui/Graphics.h"
#include "game/core/state/Alarms.h"
#include "game/events/EventManager.h"
#include "game/events/EventPanels_test.h"
#include "game/events/EventScreens.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/social/daily/DailyRewardsScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace Hands;
using namespace GameInformation;

TEST_F(EventPanels, ADayOfTheFairBringsCoinsAndCoinsBuy) {
    constexpr int coin = 935;
    constexpr int potion = 253;
    constexpr int dayCoins = 5;
    constexpr int price = 3;
    Open(0);
    WaitToSee("ItemExchangeEventPanel");
    int coins = Held(coin), potions = Held(potion);
    // today's reward
    Tap("Tab1");
    Tap("Row1/Take");
    Tap("OkayButton");
    EXPECT_EQ(Held(coin), coins + dayCoins);
    EXPECT_TRUE(EventAlarmCheck) << "for yesterday's";
    EXPECT_EQ(Node::FindActive("Row1/Name")->Get<Text>()->text, "Day 3") << "the claimed day moves down";
    Input::Tap("Row1/Take");  // has not come yet
    Loop::Run(60);
    EXPECT_EQ(Held(coin), coins + dayCoins);
    Tap("Tab0");
    Tap("Row0/Take");
    EXPECT_EQ(Message(), "Exchange complete!");
    EXPECT_EQ(Held(coin), coins + dayCoins - price);
    EXPECT_EQ(Held(potion), potions + 10);
    EXPECT_EQ(InventoryDataHandler::Instance().OwnedMaterialCount(coin), coins + dayCoins - price);
    Tap("OkayButton");
    auto rows = UIScreenManager::Instance()->Open<ItemExchangeEventScreen>("ItemExchangeEventPanel")->rows;
    rows->Reveal(rows->Count() - 1);  // the last row: a title that can be exchanged once a week
    for (const char* said : {"Exchange complete!", "You can't exchange any more of these."}) {
        Tap("Row" + std::to_string(rows->Count() - 1) + "/Take");
        EXPECT_EQ(Message(), said);
        Tap("OkayButton");
    }
    auto costumes = InventoryDataHandler::Instance().Things(ItemSlot::Costume);
    EXPECT_EQ(std::ranges::count(costumes, "Harvest Champion", &Thing::Name), 2);
}

TEST_F(EventPanels, TheFairCanOfferOtherThingsFromOneExchangeToTheNext) {
    Open(0);
    WaitToSee("Row1/Take");
    servers.game.injectedFaults = {
        {"EventExecute", sandbox::Fault::None, 200, R"({"eventExecute":{"retCode":1,"buyCount":1,
        "EventInfoList":{"Id":94,"Type":2,"Info":{"screenName":"ItemExchangeEventPanel"},"List":[
            {"PairID":9,"PairType":0,"ChNum":-1,"EquipmentID":935,"EquipmentName":"Event Coin","ItemCount":1,"StarGrade":0,"InventoryTypeID":5},
            {"PairID":9,"PairType":1,"ChNum":-1,"EquipmentID":601,"EquipmentName":"Iron Ore","ItemCount":2,"StarGrade":0,"InventoryTypeID":5}]},
        "EventInfoUser":{"Id":94,"UserInfo":[{"PairID":9,"buyCount":1,"LimitBuy":8}]}}})"}};
    Tap("Row0/Take");
    Tap("OkayButton");
    WaitFor("the only offer", [] { return Node::FindActive("Row0/Left")->Get<Text>()->text == "7 left"; });
    EXPECT_FALSE(Node::FindActive("Row1/Left"));
}

TEST_F(EventPanels, OthersBearAFlowerOnSundaysOnly) {
    constexpr int sunday = 27, noon = 12, holiday = 8;  // 27 December 2026 is a Sunday; `holiday` is the event's id
    Play();
    for (int day : {sunday - 1, sunday, sunday + 1}) {
        DateTime::SetClock([start = DateTime::Of(2026, 12, day, noon), since = Time::RealSecondsSinceStart()] {
            return start.AddSeconds(Time::RealSecondsSinceStart() - since);
        });
        RestartGame();
        ContinueWithCharacter();
        auto icon = EventManager::Instance().GetEventData<HolidayIconEventDataHandler>(holiday);
        ASSERT_TRUE(icon);
        EXPECT_EQ(icon->IconName(), day == sunday ? "holiday_flower" : "") << day;
    }
}

TEST_F(EventPanels, OfTwoEventsThatCountDaysBothGreet) {
    PlayAs("rich");
    auto days = [](int done) {
        std::string user = R"({"UserInfo":[)";
        for (int i = 0; i < done; i++) user += i ? R"(,{"CanReward":1})" : R"({"CanReward":1})";
        return user + "]";
    };
    const char* info = R"([{"Id":93,"Type":1,"Info":{"screenName":"AttendenceEventPanel","Date":7}},
                           {"Id":94,"Type":1,"Info":{"screenName":"APanelThatNobodyKnows","Date":7}}])";
    std::string users = "[" + days(2) + R"(,"Id":93},)" + days(5) + R"(,"Id":94}])";
    EventManager::Instance().SetEventData(JSONNode::Parse(info), JSONNode::Parse(users), JSONNode::Parse("[]"));
    auto stamps = [] {
        auto screen = UIScreenManager::Instance()->Open<AttendenceEventScreen>("AttendenceEventPanel");
        return !screen ? 0 : int(std::ranges::count_if(screen->attendenceCheckImages, [](auto& mark) {
            return mark->IsActiveIgnoringParents();
        }));
    };
    EXPECT_TRUE(DailyRewardsScreen::RunNextBackAction());
    for (int done : {2, 5}) {
        WaitFor("its days", [&] { return stamps() == done; });
        Tap("AttendenceEventPanel/Window/CloseButton");
    }
    WaitFor("the end", [] { return !Node::FindActive("AttendenceEventPanel"); });
}
