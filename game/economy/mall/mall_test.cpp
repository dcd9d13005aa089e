// The shop as players walk through it: from the village, with what they have.
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/state/Currency.h"
#include "game/economy/mall/ItemMallScreen.h"
#include "game/ui/Doors.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Belongings.h"
#include "tests/Playing.h"

using namespace Hands;
using sandbox::Fault;

struct Mall : Playing {
    static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }
    static std::string Said(const std::string& widget) {
        auto node = Node::FindActive(widget);
        return node ? node->GetInChildren<Text>(true)->text : "";
    }
};

TEST_F(Mall, DiamondsBecomeGoldThreeTimesADayAndTheShelfStays) {
    PlayAs("rich");
    Doors::Press("ShopWelcomePanel");
    WaitToSee("ShopWelcomePanel");
    Tap("MiscellanousSprite");
    WaitToSee("Row0/Title");
    Tap("Tab2");
    WaitFor("the gold", [] { return Said("Row0/Title").ends_with("Gold"); });
    for (int bought = 1; bought <= 4; bought++) {
        auto gold = GameInformation::PlayerGold();
        servers.game.troubles = {{"renew_ItemMall_Buy", Fault::CutShort}};
        Tap("Row0");
        WaitToSee("ItemMallConfirmPurchasePanel");
        for (int tap = 0; tap < 3; tap++)
            Node::FindActive("ItemMallConfirmPurchasePanel/Window/Yes")->Get<Button>()->Press();
        if (bought == 4) break;
        WaitFor("the gold", [&] { return GameInformation::PlayerGold() > gold; });
        WaitFor("the mall", [] { return !Screens().IsVisible("ItemMallConfirmPurchasePanel"); });
        EXPECT_EQ(Character().gems, 250'000 - 50 * bought);
        EXPECT_TRUE(Said("Row0/Title").ends_with("Gold"));
    }
    EXPECT_EQ(Message(), "No more purchases are available.");
    errors.clear();
}

TEST_F(Mall, OpensWhereSomebodyIsLedTo) {
    PlayAs("rich");
    Doors::Press("ItemMallPanel", [] { Screens().Tell("ItemMallPanel", "Find", {"Gem Hammer"}); });
    WaitFor("the hammer", [] {
        for (int row = 0; row < 60; row++)
            if (auto title = Node::FindActive("Row" + std::to_string(row) + "/Title"))
                if (title->Get<Text>()->text == "Gem Hammer") return true;
        return false;
    });
}

TEST_F(Mall, TheMerchantTakesWhatHePromises) {
    PlayAs("rich");
    constexpr int potion = 253;
    auto held = [&] { return sandbox::Belongings::Of(servers.store, Character()).Held(potion); };
    int before = held();
    Doors::Press("MerchantPanel");
    WaitToSee("Row0/Title");
    Tap("Row0");
    WaitToSee("MerchantPurchasePanel");
    Tap("MerchantPurchasePanel/Window/Count/Max");
    std::string price = Said("itemTotalPrice");
    std::erase_if(price, [](char c) { return c < '0' || c > '9'; });
    auto gold = Character().gold;
    Tap("MerchantPurchasePanel/Window/Buy");
    WaitFor("the potions", [&] { return held() == before + 25; });
    EXPECT_EQ(gold - Character().gold, std::stoll(price));
    WaitFor("the list", [] { return !Screens().IsVisible("MerchantPurchasePanel"); });
    Tap("Tab1");
    WaitFor("the wood", [] { return Said("Row0/Title") == "Oak Wood"; });
}
