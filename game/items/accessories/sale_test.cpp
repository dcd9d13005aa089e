// The panel that makes accessories can open the bag to sell some, whether it was opened at the smith or in the village.
#include "game/items/Things_test.h"
#include "game/items/inventory/Selling.h"

using namespace Hands;

struct AccessorySale : WithThings {
    static constexpr const char* making = "BlacksmithAccessoryFabricationPanel";
    void SellOneAndGoOn() {
        WaitToSee(making);
        auto count = [] { return InventoryDataHandler::Instance().Things(ItemSlot::Accessory).Count(); };
        int before = count(), ring = 0;
        Press("sellButton");
        WaitToSee("sell_button");
        bag = Screens().Open<InventorySystemScreen>("InventorySystemPanel");
        Loop::Run(20);
        for (auto& slot : bag->inventorySlotList)
            if (!ring && slot->thing && !slot->thing.IsWorn() && Selling::SaleWarning(slot->thing).empty())
                ring = slot->thing.Id();
        TapThing(ring);
        Press("sell_button");
        WaitFor("the sale", [&] { return count() == before - 1; });
        Press("checkResultOfSellButton");
        Press("Leave");
        Loop::Run(3);
        Press("startButton");  // after the sale accessories can be made again
        Press("NoButton");
        Press(std::string(making) + "/Window/CloseButton");
        Loop::Run(3);
        EXPECT_FALSE(Screens().IsVisible(making));
    }
};

TEST_F(AccessorySale, LeadsBackToTheSmithOrTheVillage) {
    Screens().CallScreen("LobbyHUDPanel", "OnReinforceButtonClick");
    WaitToSee("BlacksmithPanel");
    Press("Accessories");
    Press("BlacksmithPanel/MenuPanel/MenuAccessory/Make");
    Press("BlacksmithPanel/MenuPanel/MenuAccessorySub/Accessories");
    SellOneAndGoOn();
    for (int i = 0; i < 3; i++) Press("BlacksmithPanel/MenuPanel/BackButton");
    Loop::Run(3);
    EXPECT_EQ(Screens().GetActiveScreenList().Count(), 1) << "only the village is left";

    Press("growupButton");
    Loop::Run(60);
    Press("Growth9");
    SellOneAndGoOn();
    EXPECT_EQ(Screens().GetActiveScreenList().Count(), 1);
}

TEST_F(AccessorySale, AnEpicOneIsNotSoldUnasked) {
    constexpr int epicRing = 207;
    int ring = 0;
    Own([&](auto&, sandbox::Belongings& own) {
        own.accessories = {sandbox::Belongings::New<sandbox::OwnedAccessory>(servers.store, epicRing)};
        ring = own.accessories[0].id;
    });
    auto price = [] { return Node::FindActive("sell_amount_text")->Get<Text>()->text; };
    OpenBag();
    Press("ThirdTabButton");
    TapThing(ring);
    Press("sellButton");
    for (const char* answer : {"NoButton", "YesButton"}) {
        EXPECT_EQ(price(), "0") << answer;
        TapThing(ring);
        EXPECT_EQ(Message(), "Ring of the Whole Sky: Epic\nYou'll lose all this. Continue?");
        Press(answer);
        Loop::Run(3);
    }
    EXPECT_NE(price(), "0");
}

TEST_F(AccessorySale, WhoMakesMoreThanTheBagHoldsIsOfferedALargerOne) {
    Own([](auto&, sandbox::Belongings& own) {
        own.accessories.clear();
        own.Places(sandbox::AccessoryBag) = 1;
    });
    Screens().Show(making);
    Press("More");
    Press("startButton");
    Press("YesButton");
    EXPECT_EQ(Message(), "Accessory: There isn't enough room in your bag.");
    Press("Get");
    WaitToSee("AdPopUpPanel");
    EXPECT_TRUE(Owned().accessories.empty());
}
