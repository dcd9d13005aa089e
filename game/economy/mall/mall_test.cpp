// Purchases in the mall, which players open from the village.
#include "engine/net/Http.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/ui/ScrollView.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Records.h"
#include "game/economy/mall/ItemMallScreen.h"
#include "game/economy/mall/Shop.h"
#include "game/economy/market/Market.h"
#include "game/economy/merchant/MerchantGoods.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/PanelEntrances.h"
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
    PanelEntrances::Press("ShopWelcomePanel");
    WaitToSee("ShopWelcomePanel");
    Tap("MiscellanousSprite");
    WaitToSee("Row0/Title");
    Tap("Tab2");
    WaitFor("the gold", [] { return Said("Row0/Title").ends_with("Gold"); });
    for (int bought = 1; bought <= 3; bought++) {
        auto gold = GameInformation::PlayerGold();
        servers.game.injectedFaults = {{"renew_ItemMall_Buy", Fault::CutShort}};
        Tap("Row0");
        WaitToSee("ItemMallConfirmPurchasePanel");
        if (bought == 3) Tap("maxButton");  // only one is left
        for (int tap = 0; tap < 3; tap++)
            Node::FindActive("ItemMallConfirmPurchasePanel/Window/Yes")->Get<Button>()->Press();
        WaitFor("the gold", [&] { return GameInformation::PlayerGold() > gold; });
        WaitFor("the mall", [] { return !Screens().IsVisible("ItemMallConfirmPurchasePanel"); });
        EXPECT_EQ(Character().gems, 250'000 - 50 * bought);
        EXPECT_TRUE(Said("Row0/Title").ends_with("Gold"));
    }
    WaitFor("none to be left", [] { return Said("Row0/Price") == "Sold out"; });
    auto untilMidnight = [] {
        DateTime::SetClock([midnight = DateTime::Now().Date().AddDays(1), since = Time::RealSecondsSinceStart()] {
            return midnight.AddSeconds(Time::RealSecondsSinceStart() - since);
        });
    };
    untilMidnight();
    WaitFor("the new day's", [] { return Said("Row0/Price") == "50 Diamonds"; });
    Tap("Row0");
    Tap("ItemMallConfirmPurchasePanel/Window/Yes");
    WaitFor("the mall", [] { return !Screens().IsVisible("ItemMallConfirmPurchasePanel"); });
    Tap("Row0");
    Tap("maxButton");
    EXPECT_EQ(Said("ItemCount"), "2");
    untilMidnight();
    WaitFor("what the open window may sell now", [] {
        Tap("maxButton");
        return Said("ItemCount") == "3";
    });
}

TEST_F(Mall, OpensWhereSomebodyIsLedTo) {
    PlayAs("rich");
    PanelEntrances::Press("ItemMallPanel", [] { Screens().CallScreen("ItemMallPanel", "Find", {"Gem Hammer"}); });
    WaitFor("the hammer", [] {
        for (int row = 0; row < 60; row++)
            if (auto title = Node::FindActive("Row" + std::to_string(row) + "/Title"))
                if (title->Get<Text>()->text == "Gem Hammer") return true;
        return false;
    });
    Screens().CallScreen("ItemMallPanel", "Find", {"Ore that nobody sells"});
    WaitToSee("DynamicErrorPanel");
}

TEST_F(Mall, TheMerchantTakesWhatHePromises) {
    PlayAs("rich");
    constexpr int potion = 253;
    auto held = [&] { return sandbox::Belongings::Of(servers.store, Character()).OwnedCount(potion); };
    int before = held();
    PanelEntrances::Press("MerchantPanel");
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

TEST_F(Mall, TheMerchantSellsNoMoreThanTheBagHolds) {
    PlayAs("newcomer");
    auto& bags = InventoryDataHandler::Instance();
    int* places[] = {&GameInformation::Consumables_UnlockInventory_Count,
                     &GameInformation::Material_UnlockInventory_Count};
    PanelEntrances::Press("MerchantPanel");
    for (int tab : {0, 1}) {
        int held = bags.Things(tab ? ItemSlot::Material : ItemSlot::Consumable).Count();
        Tap("Tab" + std::to_string(tab));
        WaitToSee("Row0/Title");
        *places[tab] = held;
        Tap("Row0");
        WaitToSee("DynamicYesPopUpPanel");
        EXPECT_FALSE(Screens().IsVisible("MerchantPurchasePanel"));
        Screens().ForceHide("DynamicYesPopUpPanel");
        *places[tab] = held + 1;
        Tap("Row0");
        WaitToSee("MerchantPurchasePanel");
        Screens().ForceHide("MerchantPurchasePanel");
    }
}

TEST_F(Mall, WhatIsChosenBeforeTheMerchantHasSaidHisPricesCostsWhatHeSaysThen) {
    PlayAs("newcomer");
    PanelEntrances::Press("MerchantPanel");
    WaitToSee("Row0/Title");
    UIScreenManager::Instance()->AllBack();
    int& price = MerchantGoods::goods[MerchantGoods::Consumables][0].item.itemPrice;
    std::string told = std::to_string(std::exchange(price, 1));
    servers.game.injectedFaults = {{"Merchant_ItemList_Consumables", Fault::CutShort}};
    PanelEntrances::Press("MerchantPanel");
    Tap("Row0");
    WaitFor("his price", [&] { return Said("itemTotalPrice") == told + " Gold"; });
}

TEST_F(Mall, AnAnswerThatLacksFieldsLeavesEverythingAsItWas) {
    PlayAs("rich");
    using namespace GameInformation;
    auto& shop = ServerFunction::Shop();
    auto& market = ServerFunction::Market();
    Thing potion = InventoryDataHandler::Instance().Things(ItemSlot::Consumable)[0];
    struct {
        const char *script, *root;
        std::function<TaskOf<Answer>()> ask;
    } calls[] = {{"renew_ItemMall_Buy", "buyItem", [&] { return shop.Buy(301, 1); }},
                 {"renew_ItemMall_Buy_Companion", "buyCompanion", [&] { return shop.BuyCompanion(13); }},
                 {"renew_ItemMall_Buy_Equipment", "buyEquipmentGacha", [&] { return shop.BuyEquipment(42); }},
                 {"renew_ItemMall_Expand", "expandInventory", [&] { return shop.Expand(1); }},
                 {"BuyItem/buyItem", "BuyNewItem", [&] { return shop.BuyItemNoItemMall(1151, 1); }},
                 {"BuyItem/buyItemMulti", "BuyNewItemMulti", [&] { return shop.BuyItemNoItemMallMulti({1151}, {1}); }},
                 {"renew_Buy_Potions", "buyPotions", [&] { return shop.BuyPotions(253, 1); }},
                 {"renew_Buy_Materials", "buyMaterials", [&] { return shop.BuyMaterials(621, 1); }},
                 {"renew_Add_Item", "addItem", [&] { return market.Add_Item(potion, 100, 1, 1); }},
                 {"renew_Buy_Item", "buyItem", [&] { return market.Buy_Item(1, Market_Instance::Gold, 1); }}};
    auto owned = [] {
        return Format("{0} {1} {2} {3} {4}", PlayerGold(), PlayerGem(), PlayerStamina, DailyTicketCount,
                      Weapon_UnlockInventory_Count);
    };
    std::string before = owned();
    for (auto& call : calls) {
        std::string body = "{\"" + std::string(call.root) + "\":{\"retCode\":1}}";
        servers.game.injectedFaults = {{call.script, Fault::None, 200, body}};
        Answer answer;
        Wait([](auto& call, Answer& answer) -> Task { answer = co_await call.ask(); }(call, answer));
        EXPECT_TRUE(answer) << call.script;
        EXPECT_EQ(owned(), before) << call.script;
    }
}

TEST_F(Mall, TheLastShelvesAreBelowTheOthers) {
    PlayAs("rich");
    PanelEntrances::Press("ItemMallPanel");
    WaitToSee("Row0/Title");
    Tap("Tab8");  // the lowest one in view
    Loop::Run(5);
    EXPECT_EQ(Node::FindActive("ItemMallPanel")->FindInTree("tabs")->Get<ScrollView>()->NormalizedPosition().y, 1);
    Tap("moreTabs/More");
    Loop::Run(5);
    Tap("Tab15");
    WaitToSee("CostumPanel");
}

TEST_F(Mall, OkOnARefusalClosesThePurchase) {
    PlayAs("rich");
    PanelEntrances::Press("ItemMallPanel");
    WaitToSee("Row0/Title");
    Tap("Tab8");
    WaitFor("the friends", [] { return Said("Row1/Title") == "10 Companions"; });
    Tap("Row1");
    Refuse("renew_ItemMall_Buy_Companion", "buyCompanion", -410);
    Tap("ItemMallConfirmPurchasePanel/Window/Yes");
    EXPECT_EQ(Message(), "You can't buy any more of these.");
    Tap("OkayButton");
    EXPECT_FALSE(Screens().IsVisible("ItemMallConfirmPurchasePanel"));
    EXPECT_TRUE(Screens().IsVisible("ItemMallPanel"));
    errors.clear();
}

TEST_F(Mall, WhoseBagIsFullReadsThatTheGearIsInTheMail) {
    sandbox::Protocol::isStrict = false;  // only the local servers say so
    PlayAs("rich");
    auto own = sandbox::Belongings::Of(servers.store, Character());
    for (auto bag : {sandbox::WeaponBag, sandbox::ArmorBag}) own.Places(bag) = own.Filled(bag);
    own.Save(servers.store, Character());
    GameInformation::ExistMail = false;
    PanelEntrances::Press("ItemMallPanel");
    WaitFor("the gear", [] { return Said("Row4/Title") == "5 Gear"; });
    Tap("Row4");
    Tap("ItemMallConfirmPurchasePanel/Window/Yes");
    WaitToSee("topNotificationPanel");
    EXPECT_TRUE(GameInformation::ExistMail);
}

TEST_F(Mall, TenCompanionsLieOnCardsUntilTheLastIsTurned) {
    PlayAs("rich");
    auto companions = [&] { return sandbox::Belongings::Of(servers.store, Character()).companions.size(); };
    std::size_t before = companions();
    PanelEntrances::Press("ItemMallPanel");
    WaitToSee("Row0/Title");
    Tap("Tab8");
    WaitFor("the friends", [] { return Said("Row1/Title") == "10 Companions"; });
    Tap("Row1");
    WaitToSee("ItemMallConfirmPurchasePanel");
    servers.game.injectedFaults = {{"renew_ItemMall_Buy_Companion", Fault::CutShort}};
    Tap("ItemMallConfirmPurchasePanel/Window/Yes");
    WaitToSee("DrawPanel");
    Screens().GetActiveScreenList()[0]->OnBack();  // before the cards are dealt
    EXPECT_TRUE(Screens().IsVisible("DrawPanel"));
    WaitToSee("okButton");
    Tap("okButton");
    WaitFor("the last card", [] { return Said("okButton") == "OK"; });
    Tap("okButton");
    WaitFor("the mall", [] { return !Screens().IsVisible("ItemMallConfirmPurchasePanel"); });
    EXPECT_EQ(companions(), before + 10);
    EXPECT_EQ(Character().gems, 250'000 - 450);
    EXPECT_EQ(InventoryDataHandler::Instance().Things(ItemSlot::Companion).Count(), int(before) + 10);
}

// The servers do not answer for a while: the game repeats its request, and the player taps again. Then the servers
// answer all of these requests.
TEST_F(Mall, WhileTheLineHangsADrawIsPaidAndShownOnce) {
    PlayAs("rich");
    auto companions = [&] { return sandbox::Belongings::Of(servers.store, Character()).companions.size(); };
    std::size_t before = companions();
    PanelEntrances::Press("ItemMallPanel");
    WaitToSee("Row0/Title");
    Tap("Tab8");
    Tap("Row0");
    WaitToSee("ItemMallConfirmPurchasePanel");
    int tries = 0;
    LogWatcher others = SetLogWatcher({});
    SetLogWatcher([&](bool isError, std::string_view line) {
        tries += line.find("renew_ItemMall_Buy_Companion") != line.npos;
        return others(isError, line);
    });
    double usual = std::exchange(HttpTimeouts::defaultTotalSeconds, .3);
    Loop::Off(poll);
    for (int tap = 0; tap < 3; tap++) {
        Node::FindActive("ItemMallConfirmPurchasePanel/Window/Yes")->Get<Button>()->Press();
        Input::Press("Escape");
        Loop::Run(30);
    }
    WaitFor("three tries in vain", [&] { return tries >= 3; });
    EXPECT_TRUE(Screens().IsVisible("ItemMallConfirmPurchasePanel"));
    HttpTimeouts::defaultTotalSeconds = usual;
    poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
    WaitToSee("DrawPanel");
    WaitToSee("okButton");
    Tap("okButton");
    WaitFor("the card", [] { return Said("okButton") == "OK"; });
    Tap("okButton");
    WaitFor("the mall", [] { return !Screens().IsVisible("ItemMallConfirmPurchasePanel"); });
    Loop::Run(120);
    EXPECT_FALSE(Screens().IsVisible("DrawPanel"));
    EXPECT_EQ(companions(), before + 1);
    EXPECT_EQ(Character().gems, 250'000 - 50);
    SetLogWatcher(others);
    errors.clear();
}

TEST_F(Mall, ABoostRunsOnceAndAfterSigningInAgain) {
    constexpr int goldenHours = 705;
    PlayAs("rich");
    PanelEntrances::Press("SpecialProductScreen");
    WaitFor("the boosts", [] { return Said("Row3/Title") == "Golden hours"; });
    Tap("Row3");
    WaitToSee("ItemMallConfirmPurchasePanel");
    EXPECT_EQ(Character().gems, 250'000) << "nothing so dear is bought by one tap";
    Tap("ItemMallConfirmPurchasePanel/Window/Yes");
    EXPECT_EQ(Message(), "Golden hours have begun!");
    EXPECT_EQ(Character().gems, 249'000);
    Wait(LobbyBadges::CheckMailAlarm());
    EXPECT_TRUE(GameInformation::ExistCompletedQuest) << "something was bought in the shop";
    Tap("OkayButton");
    Tap("Row3");
    EXPECT_EQ(Message(), "This buff is already active.");
    Tap("OkayButton");
    RestartGame();
    ContinueWithCharacter();
    EXPECT_TRUE(BuffManager::Instance().HasBuff(goldenHours));
    EXPECT_EQ(Character().gems, 249'000);
}
