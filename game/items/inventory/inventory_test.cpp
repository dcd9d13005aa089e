// The bag as a player uses it, from the village's button to the server's store.
#include "engine/ui/Controls.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/state/Display.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryBundleSellScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/inventory/Selling.h"
#include "game/items/slots/BagSlots.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Deal.h"
#include "tests/Playing.h"

using namespace Hands;
using sandbox::Fault;

struct Bag : Playing {
    InventoryDataHandler& bags = InventoryDataHandler::Instance();
    Ref<InventorySystemScreen> bag;

    void SetUp() override {
        Playing::SetUp();
        PlayAs("rich");
        bags.MarkBagsStale(InventoryDataHandler::everything);
        UIScreenManager::Instance()->Show("InventorySystemPanel");
        bag = UIScreenManager::Instance()->Open<InventorySystemScreen>("InventorySystemPanel");
        WaitFor("the weapons", [&] { return bags.firstLoadWeapon && Shown() > 1; });
    }
    void TearDown() override {
        sandbox::Deal::forcedLuck = 0;
        Playing::TearDown();
    }
    sandbox::Belongings Own() { return sandbox::Belongings::Of(servers.store, Character()); }
    int Shown() {  // how many things the open page shows
        return int(std::count_if(bag->inventorySlotList.begin(), bag->inventorySlotList.end(),
                                 [](auto& slot) { return bool(slot->thing); }));
    }
    void Open(const char* tab) {
        Tap(tab);
        Loop::Run(10);  // a tap that follows too soon is ignored
    }
    Thing TapFree(int index = 0) {  // taps one of the page's things that are not worn
        List<Ref<InventorySlot>> free;
        for (auto& slot : bag->inventorySlotList)
            if (slot->thing && !slot->thing.IsWorn()) free.Add(slot);
        if (index >= free.Count()) return {};
        Thing thing = free[index]->thing;
        Tap(free[index]->node->name);
        Loop::Run(10);
        return thing;
    }
};

TEST_F(Bag, ShowsEveryKindOnPages) {
    EXPECT_EQ(bag->pageDenominatorLabel->text, std::to_string(GameInformation::Weapon_UnlockInventory_Count / 16));
    EXPECT_FALSE(bag->leftArrowButton->interactable);
    Thing first = bag->inventorySlotList[0]->thing;
    Tap("rightArrowButton");
    Loop::Run(2);
    EXPECT_EQ(bag->pageNumeratorLabel->text, "2");
    EXPECT_FALSE(bag->inventorySlotList[0]->thing == first);
    struct {
        const char* button;
        int kind;
    } tabs[] = {{"SecondTabButton", ItemSlot::Armor},      {"ThirdTabButton", ItemSlot::Accessory},
                {"ChangeTabButton", ItemSlot::Consumable}, {"SecondTabButton", ItemSlot::Material},
                {"ThirdTabButton", ItemSlot::Costume},     {"ChangeTabButton", ItemSlot::Weapon}};
    for (auto& [button, kind] : tabs) {
        Open(button);
        EXPECT_EQ(bag->Tab(), kind);
        EXPECT_EQ(bag->pageCounter, 1);
        ASSERT_GT(Shown(), 0) << button;
        EXPECT_EQ(bag->inventorySlotList[0]->thing.Kind(), kind);
    }
}

TEST_F(Bag, WhatIsPickedIsSoldOnceAndForItsPrice) {
    bag->ShowBundleSellScreen(true);
    Loop::Run(1);
    EXPECT_FALSE(bag->inventorySlotList[0]->thing.IsWorn()) << "what can be sold comes first";
    TapFree();
    EXPECT_EQ(bag->inventoryBundleSellScreen->sell_amount_text->text, "0") << "asks first: it has been worked on";
    EXPECT_NE(Message().find("Gemstone"), std::string::npos) << "not only its upgrades would be lost";
    Tap("YesButton");
    Thing second = TapFree(1);
    if (Node::FindActive("YesButton")) Tap("YesButton");
    int price = std::atoi(bag->inventoryBundleSellScreen->sell_amount_text->text.c_str());
    ASSERT_GT(price, 0);
    std::size_t had = Own().pieces.size();
    std::int64_t gold = Character().gold;

    Refuse("Sell_InventoryItems", "Sell_Items");
    Tap("sell_button");
    Message();
    Tap("OkayButton");
    EXPECT_FALSE(bag->inventoryBundleSellScreen->resultOfSell->Active());
    EXPECT_EQ(Own().pieces.size(), had);
    EXPECT_EQ(GameInformation::PlayerGold(), gold);
    EXPECT_EQ(bag->inventoryBundleSellScreen->BagMarkFor(second), BagItemMark::Checked) << "still picked";

    // The server sells the things, but its answer is lost.
    servers.game.injectedFaults = {{"Sell_InventoryItems", Fault::CutShort}};
    Tap("sell_button");
    WaitToSee("resultOfSell");
    EXPECT_EQ(Own().pieces.size(), had - 2);
    EXPECT_EQ(GameInformation::PlayerGold(), gold + price);
    EXPECT_EQ(Character().gold, gold + price);
    EXPECT_FALSE(Thing::Find(second.Kind(), second.Id()));
    errors.clear();
}

TEST_F(Bag, AStrengthenedRingIsNotSoldUnasked) {
    bag->ShowBundleSellScreen(true);
    auto all = bags.Things(ItemSlot::Accessory);
    auto ring = std::find_if(all.begin(), all.end(),
                             [](auto& one) { return !one.IsWorn() && one.accessoryData->ItemUpgradeLevel > 0; });
    ASSERT_NE(ring, all.end());
    bag->inventoryBundleSellScreen->RegisterItem(*ring);
    Tap("NoButton");
    EXPECT_EQ(bag->inventoryBundleSellScreen->BagMarkFor(*ring), BagItemMark::None);
}

TEST_F(Bag, OnlyUpgradedGearIsSaidToBeUpgraded) {
    Thing sword = bag->inventorySlotList[0]->thing.Copy();
    auto piece = sword.Piece();
    piece->itemGrade = ItemGrade::SEVENSTAR;
    piece->itemUpgradeLevel = 0;
    piece->currentExp = 0;
    for (auto& socket : piece->sockets) socket.gemstoneID = 0;
    EXPECT_EQ(Selling::SaleWarning(sword), "You'll lose all this. Continue?");
    piece->sockets[0].gemstoneID = 511;
    EXPECT_TRUE(Selling::SaleWarning(sword).starts_with("Fragments are mounted."));
    piece->itemUpgradeLevel = 1;
    EXPECT_TRUE(Selling::SaleWarning(sword).starts_with("The equipment is strengthened."));
}

TEST_F(Bag, WhatCannotGoSaysWhy) {
    bag->ShowBundleSellScreen(false);
    auto tell = [&](const Thing& thing) {
        bag->inventoryBundleSellScreen->RegisterItem(thing);
        std::string message = Message();
        Tap("OkayButton");
        Loop::Run(3);
        return message;
    };
    Thing worn = bags.Things(ItemSlot::Armor)[0];
    for (auto& armor : bags.Things(ItemSlot::Armor))
        if (armor.IsWorn()) worn = armor;
    EXPECT_EQ(tell(worn), Localization::Localize("This item is being equipped"));
    EXPECT_EQ(tell(bags.Things(ItemSlot::Costume)[0]), Localization::Localize("This item can not be dismantled"));
    for (auto& jewel : bags.Things(ItemSlot::Accessory))
        if (!jewel.IsWorn()) {
            EXPECT_EQ(tell(jewel), Localization::Localize("This item can not be dismantled"));
            break;
        }
    auto key = Shared<MaterialItem>::New();
    key->materialName = "Key";
    EXPECT_EQ(tell(Thing::Of(key)), Localization::Localize("Stemina can't be sold."));
    BenchScreen::OpenWith("InventoryMultipleSellPanel", Thing::Of(key));
    EXPECT_EQ(Message(), Localization::Localize("Stemina can't be sold."));
    Tap("OkayButton");
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("InventoryMultipleSellPanel"));
    bag->inventoryBundleSellScreen->SetPickedThings(bags.Things(ItemSlot::Weapon));
    // Keeps 16 weapons, because no more can be picked at once.
    while (bags.weaponInventorySlot.Count() > 16) bags.weaponInventorySlot.RemoveAt(16);
    Tap("dismantle_button");
    EXPECT_EQ(Message(), Localization::Localize("You can't trade your last weapon"));
    Tap("OkayButton");
    bag->inventoryBundleSellScreen->SetPickedThings({});
    bag->inventoryBundleSellScreen->RegisterItem(bags.Things(ItemSlot::Material)[0]);
    Tap("dismantle_button");  // only a material is picked
    EXPECT_EQ(Message(), Localization::Localize("This item can not be dismantled"));
}

TEST_F(Bag, WhoWearsAWeaponCanSellTheOnlyOtherOneAlsoIfTheBagListsOnlyThat) {
    auto& held = EquipmentDataHandlerVer2::Instance().weaponSlot;
    std::erase_if(bags.weaponInventorySlot, [](auto& weapon) { return Thing::Of(weapon).IsWorn(); });
    bags.weaponInventorySlot.resize(1);
    const Thing other = bags.Things(ItemSlot::Weapon)[0];
    EXPECT_TRUE(held.Worn());
    EXPECT_EQ(Selling::WhyUnsellable(other), "");
    held.Put({});
    EXPECT_EQ(Selling::WhyUnsellable(other), "You can't trade your last weapon");
}

TEST_F(Bag, AfterOneIsSoldTheNextIsOffered) {
    Thing sold = bag->inventorySlotList[3]->thing, next = bag->inventorySlotList[4]->thing;
    InventorySystemScreen::Select(sold);
    BenchScreen::OpenWith("InventoryMultipleSellPanel", sold);
    Loop::Run(3);
    Tap("/UiRoot/InventoryMultipleSellPanel/Window/Yes");
    WaitFor("the next one", [&] { return bag->currentSlot->thing == next; });
    EXPECT_FALSE(Thing::Find(sold.Kind(), sold.Id()));
    WaitToSee("ItemDetailWindowPanel");
}

TEST_F(Bag, PiecesPickedByThemselvesBecomeFragments) {
    sandbox::Deal::forcedLuck = 1;
    PlayerSaveData::playerSaveData.init();
    bag->ShowBundleSellScreen(true);
    Loop::Run(2);
    EXPECT_EQ(Node::FindActive("selectedOptionText")->Get<Text>()->text, "Tier 1");
    auto worn = EquipmentDataHandlerVer2::Instance().weaponSlot.Worn().weaponItemData;
    auto strong = std::pair(worn->attackMinValue, worn->attackMaxValue);
    worn->attackMinValue = worn->attackMaxValue = .1f;
    Tap("AutoPick");
    EXPECT_EQ(Message(), "Nothing to pick right now.") << "all are better than what is worn";
    Tap("OkayButton");
    std::tie(worn->attackMinValue, worn->attackMaxValue) = strong;
    Tap("AutoPick");
    Loop::Run(2);
    auto& picks = bag->inventoryBundleSellScreen->inventorySlotList;
    ASSERT_TRUE(picks[0]->thing);
    EXPECT_LE(picks[0]->thing.Piece()->itemGrade, picks[1]->thing.Piece()->itemGrade);
    int grades = 0;
    std::size_t picked = 0;
    for (auto& slot : picks)
        if (slot->thing) {
            grades += int(slot->thing.Piece()->itemGrade);
            picked++;
        }
    std::size_t had = Own().pieces.size();
    Tap("tab_dismantle_button");
    Tap("dismantle_button");
    WaitToSee("resultOfDismantle");
    EXPECT_EQ(bag->inventoryBundleSellScreen->dismantleWeaponAmountLabel->text, "x" + std::to_string(2 * grades));
    EXPECT_FALSE(bag->inventoryBundleSellScreen->dismantleOutputArmor->Active());
    EXPECT_EQ(Own().pieces.size(), had - picked);
}

TEST_F(Bag, AnotherPageIsBoughtForDiamonds) {
    auto character = Character();
    character.gems = 150;
    auto account = servers.store.All<sandbox::Account>().at(0);
    sandbox::Players::Save(servers.store, account, character);
    int pages = GameInformation::Weapon_UnlockInventory_Count / 16;
    auto buy = [] {
        Tap("inventoryShopButton");
        Tap("More1");
        Tap("Confirm");
        Tap("YesButton");
    };
    buy();
    Message();
    Tap("OkayButton");
    EXPECT_EQ(GameInformation::Weapon_UnlockInventory_Count / 16, pages + 1);
    buy();
    EXPECT_EQ(Message(), "You don't have enough diamonds.");
    EXPECT_EQ(GameInformation::Weapon_UnlockInventory_Count / 16, pages + 1);
    EXPECT_EQ(GameInformation::playerGem, 50);
    EXPECT_EQ(bag->pageDenominatorLabel->text, std::to_string(pages + 1));
    EXPECT_GT(Shown(), 0);
    errors.clear();
}

TEST_F(Bag, WhoeverReadsThatABagIsFullCanEnlargeThatOne) {
    for (auto& full : bags.Bags()) {
        int size = full.size;
        ASSERT_TRUE(bags.InventoryFullCheck(full.type, size));
        Tap("Get");
        Tap("ButtonImage");
        Tap("Confirm");
        Tap("YesButton");
        Message();
        Tap("OkayButton");
        EXPECT_GT(full.size, size) << full.messageWhenFull;
    }
}
