// The witches' chests, and the broom.
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/events/EventPanels_test.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/Counters.h"

using namespace Hands;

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
    sandbox::Deal::forcedLuck = -1;
    Tap("exchangeItemButton1");
    EXPECT_EQ(Message(), "No luck. Same old broom.");
    EXPECT_TRUE(HasCostume(oldBroom));
    EXPECT_EQ(HasCostume(betterBroom), hadBetter);
    items = Character().eventItems;
    Vec2 ok = SceneView::MiddleOnScreen(*Node::FindActive("OkButton"));
    for (int taps = 0; taps < 2; taps++) {
        Input::TapAt(ok);
        Loop::Run(10);
    }
    WaitForAnswers();
    EXPECT_EQ(Character().eventItems, items) << "\"Exchange\" lies below it";
    Loop::Run(20);
    sandbox::Deal::forcedLuck = 1;
    Tap("exchangeItemButton1");
    CloseRewards();
    EXPECT_TRUE(HasCostume(betterBroom));
    Tap("MegaEventExchangeScreen/Window/CloseButton");  // the panels below it close, too
    WaitFor("the village", [] { return UIScreenManager::Instance()->GetActiveScreenList().Count() == 1; });
}

TEST_F(EventPanels, AnEmptiedChestLeadsToTheNextOneAndBackToIt) {
    PlayAs("rich");
    auto counters = sandbox::Counters::Of(servers.store, Character());
    for (auto [prize, taken] : {std::pair("chest/0/0", 1), {"chest/0/1", 4}, {"chest/0/2", 7}, {"chest/0/3", 7}})
        counters[prize] = taken;  // one of the chest's 20 prizes is left
    counters.Save(servers.store, Character());
    Tap("rouletteEventButton");
    Tap("Row2/Open");
    Tap("Chests");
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
    servers.game.injectedFaults = {{"GachaPoolList", sandbox::Fault::None, 200, R"({"gachaPoolList":{"retCode":1,
        "totalPoolCount":2,"poolList":[{"poolIdx":1,"items":[{"inventoryType":5,"Equipment_Name":"Gold",
            "itemCount":5000000000,"gachaCount":3,"maxGachaCount":3,"gradeLevel":0},{"inventoryType":5,"gradeLevel":2,
            "Equipment_Name":"Seashell","itemCount":1,"gachaCount":0,"maxGachaCount":3}]}],
        "needItems":[{"group":[[{"Equipment_Name":"Seashell","itemCount":30}],[{"Equipment_Name":"Starfish"}]]}]}})"}};
    Tap("Chests");
    WaitToSee("Row1");
    auto text = [](const char* name) { return Node::FindActive(name)->Get<Text>()->text; };
    auto picture = [] { return Node::FindActive("materialItemImage")->Get<Image>()->sprite; };
    EXPECT_EQ(text("Row0/Grade") + text("Row1/Left") + text("oneTimeButtonText"), "Rare3/3 left× 30");
    EXPECT_EQ(text("Row1/Name"), "Gold x 5000M");
    EXPECT_FALSE(Node::FindActive("tenTimesButton")->Get<Button>()->interactable);
    for (const char* material : {"Seashell", "Starfish", "Seashell"}) {
        EXPECT_EQ(picture(), Sprites::Find("materialbundle", material));
        Tap("nextMaterialButton");
    }
}
