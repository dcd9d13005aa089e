// The market, opened from the village: players list things there and buy some.
#include "sandbox/economy/Market.h"

#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/economy/market/TradeScreen.h"
#include "game/economy/trade/Offer.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/ServerTime.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/social/Mails.h"
#include "tests/Playing.h"

using namespace Hands;

struct MarketPanels : Playing {
    static std::string Said(const std::string& widget) {
        auto node = Node::FindActive(widget);
        return node ? node->GetInChildren<Text>(true)->text : "";
    }
    std::string Letter() {
        auto letters = sandbox::Mails::In(servers.store, Character(), false);
        return letters.empty() ? "" : letters[0].title;
    }
};

TEST_F(MarketPanels, AListedSwordLeavesTheBagAndABoughtOneComesByMail) {
    PlayAs("rich");
    PanelEntrances::Press("TradePanel");
    WaitToSee("Row0/Name");
    auto gold = GameInformation::PlayerGold();
    Tap("Row0/Buy");
    WaitToSee("buyGoldButton");
    servers.game.injectedFaults = {{"renew_Buy_Item", sandbox::Fault::CutShort}};
    Tap("buyGoldButton");
    WaitToSee("TradePurchaseSuccessPanel");
    EXPECT_EQ(Letter(), "Item Purchase");
    EXPECT_LT(GameInformation::PlayerGold(), gold);
    EXPECT_EQ(GameInformation::PlayerGold(), Character().gold);
    Tap("TradePurchaseSuccessPanel/Window/OK");

    Tap("Register");
    auto firstInBag = [] {
        auto cell = Node::FindActive("Page/Cell1");
        return cell ? cell->Get<ItemSlot>()->thing : Thing();
    };
    WaitFor("the bag", [&] { return bool(firstInBag()); });
    Tap("ChangeTabButton");
    Tap("ThirdTabButton");
    WaitFor("the companions", [&] { return bool(firstInBag().petItemData); });
    EXPECT_FALSE(BenchScreen::IsUnusableForOpenPanels(firstInBag())) << "what can be sold comes first";
    Tap("ChangeTabButton");
    WaitFor("the weapons", [&] { return bool(firstInBag().weaponItemData); });
    Thing sold = firstInBag();
    Tap("Page/Cell1");
    WaitToSee("selectedObject");
    Tap("Price");
    Tap("Key7");
    Tap("Key5");
    Tap("Enter");
    Tap("startTradeButton");
    WaitToSee("TradeConfirmationPanel");
    Tap("TradeConfirmationPanel/Window/Start");
    WaitToSee("TradeRegisterSuccessPanel");
    EXPECT_FALSE(Thing::Find(sold.Kind(), sold.Id()));
    Tap("TradeRegisterSuccessPanel/Window/OK");

    Thing own = InventoryDataHandler::Instance().Things(ItemSlot::Companion)[0], seen;
    Wait([](Thing own, Thing& seen) -> Task { seen = co_await ServerFunction::Market().CheckCompanion(own.Id()); }(
                                        own, seen));
    EXPECT_EQ(seen.Name(), own.Name());
}

TEST_F(MarketPanels, TheServerDecidesFromWhichLevelItIsOpen) {
    constexpr const char* open = R"({"itemList":{"retCode":1,"AddCount":"0","item_list":[]}})";
    Play();
    PanelEntrances::Press("TradePanel");
    EXPECT_EQ(Message(), Localization::Localize("Only players level 20 and above can use this feature."));
    Tap("OkayButton");
    WaitFor("the village", [] { return !Node::FindActive("TradePanel"); });

    servers.game.injectedFaults = {{"renew_Item_List", sandbox::Fault::None, 200, open}};
    PanelEntrances::Press("TradePanel");
    WaitFor("the market", [] { return Said("emptyText") == "Nothing for sale here right now."; });
}

TEST_F(MarketPanels, ListedStaminaIsGoneFromThePurseAtOnce) {
    PlayAs("newcomer");
    auto character = Character();
    character.level = 20;
    character.stamina = 650;
    character.gold = 1'000'000;
    auto account = servers.store.All<sandbox::Account>().at(0);
    sandbox::Players::Save(servers.store, account, character);
    GameInformation::PlayerLevel = character.level;
    GameInformation::PlayerStamina = character.stamina;
    GameInformation::SetPlayerGold(character.gold);
    InventoryDataHandler::Instance().BagForKind(ItemSlot::Material).isFresh() = false;
    PanelEntrances::Press("TradePanel");
    WaitToSee("Row0/Name");
    Tap("Register");
    Tap("ChangeTabButton");
    Tap("SecondTabButton");
    std::string cell;
    WaitFor("the stamina", [&] {
        for (int n = 1; n <= 16; n++)
            if (auto one = Node::FindActive("Page/Cell" + std::to_string(n));
                one && one->Get<ItemSlot>()->thing && one->Get<ItemSlot>()->thing.Name() == "Key")
                cell = one->name;
        return !cell.empty();
    });
    Tap("Page/" + cell);
    Tap("maxQuantity");
    Tap("TradeQuantityPanel/Window/tradeButton");
    Tap("selectedObject/Price");
    Tap("Key7");
    Tap("Enter");
    Tap("startTradeButton");
    Tap("TradeConfirmationPanel/Window/Start");
    WaitToSee("TradeRegisterSuccessPanel");
    EXPECT_EQ(Said("staminaValueLabel"), "500/50");
    EXPECT_EQ(Character().stamina, 500);
}

TEST_F(MarketPanels, WhoWearsAWeaponCanListTheOnlyOtherOneAlsoIfTheBagListsOnlyThat) {
    PlayAs("rich");
    auto& bags = InventoryDataHandler::Instance();
    Wait(bags.LoadInventoryData(InventoryDataHandler::everything));
    auto isListable = [](auto& weapon) { return Offer::WhyNotTradable(Thing::Of(weapon), Offer::OnMarket).empty(); };
    std::erase_if(bags.weaponInventorySlot, [&](auto& weapon) { return !isListable(weapon); });
    ASSERT_FALSE(bags.weaponInventorySlot.empty());
    bags.weaponInventorySlot.resize(1);
    EXPECT_TRUE(isListable(bags.weaponInventorySlot[0]));
    EquipmentDataHandlerVer2::Instance().weaponSlot.Put({});
    EXPECT_FALSE(isListable(bags.weaponInventorySlot[0]));
}

TEST_F(MarketPanels, AWorsePieceIsRedAndAllShowTheirStars) {
    using sandbox::Listing;
    PlayAs("rich");
    Listing last{.id = 999'999, .seller = sandbox::Villagers::first, .by = "Somebody", .type = 1};
    last.parcel.things.pieces = {sandbox::Belongings::New<sandbox::OwnedPiece>(servers.store, 1)};
    last.parcel.things.pieces[0].grade = 3;
    last.parcel.things.pieces[0].upgrade = 3;
    last.gold = 700;
    last.until = std::numeric_limits<int>::max();
    servers.store.Put(Listing::Key(last.id), last);
    last.id--;  // a second offer, whose upgrades are red stars
    auto& advanced = last.parcel.things.pieces[0];
    advanced.kind = sandbox::Catalogue::BestPieceFor(1, 115).id;
    advanced.grade = 7;
    advanced.upgrade = 2;
    servers.store.Put(Listing::Key(last.id), last);
    PanelEntrances::Press("TradePanel");
    WaitFor("its stars", [] { return Said("Row0/Facts/GradeCount") == "3"; });
    auto star = [](const char* row) {
        return Node::FindActive(row)->FindInTree("GradeStar")->Get<Image>()->sprite.Name();
    };
    EXPECT_EQ(star("Row0"), "star 01");
    EXPECT_EQ(star("Row1"), "star red");
    EXPECT_EQ(Said("Row1/Facts/GradeCount"), "2/7");
    Tap("Own");
    WaitFor("none of one's own", [] { return !Node::FindActive("Row0"); });
    Tap("Tab0");  // "All" also ends the view of the player's own offers
    WaitToSee("Row0/Name");
    Tap("Row0/Buy");
    WaitFor("how much worse", [] { return Said("itemStats").find("<color=#FF8A80>-") != std::string::npos; });
    EXPECT_TRUE(Said("TradeConfirmPurchasePanel/Window/itemName").ends_with("+3"));
}

TEST_F(MarketPanels, WhoCannotWearARingReadsSoBeforeBuyingIt) {
    PlayAs("rich");
    GameInformation::PlayerLevel = 5;
    for (auto& ring : InventoryDataHandler::Instance().Things(ItemSlot::Accessory)) {
        TradeConfirmPurchaseScreen::Open({}, ring);
        bool isCompanions = ring.accessoryData->IsForCompanion(), isForLater = ring.accessoryData->RequiredLevel > 5;
        const char* why = isCompanions ? "Only companions" : isForLater ? "Needs level" : "";
        EXPECT_NE(Said("itemStats").find(why), std::string::npos) << ring.Name();
    }
}

TEST_F(MarketPanels, WhoeverSeesAnOldOfferReadsSoAndSeesANewList) {
    using sandbox::Listing;
    PlayAs("rich");
    Listing last{.id = 999'999, .seller = sandbox::Villagers::first, .by = "Somebody", .type = 4, .count = 7};
    last.parcel.things.potions = {{.kind = 254, .count = 7}};
    last.gold = 700;
    last.until = std::numeric_limits<int>::max();
    servers.store.Put(Listing::Key(last.id), last);
    PanelEntrances::Press("TradePanel");
    WaitFor("the potions", [] { return Said("Row0/Name") == "Medium HP Potion (7)"; });
    for (bool isSold : {false, true}) {  // otherwise it has only become dearer
        Tap("Row0/Buy");
        WaitToSee("buyGoldButton");
        last.gold += 300;
        servers.store.Put(Listing::Key(last.id), last);
        if (isSold) servers.store.Remove<Listing>(Listing::Key(last.id));
        Tap("buyGoldButton");
        EXPECT_EQ(Message(), "This offer is gone, or its price has changed.");
        Tap("OkayButton");
    }
    WaitFor("the new list", [] { return Said("Row0/Name") != "Medium HP Potion (7)"; });
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("TradeConfirmPurchasePanel"));
}

TEST_F(MarketPanels, WhoWantsAnotherPriceForWhatIsSoldReadsSoAndSeesANewList) {
    using sandbox::Listing;
    PlayAs("rich");
    Listing own{.id = 999'999, .seller = Character().number, .by = Character().name, .type = 4};
    own.parcel.things.potions = {{.kind = 254}};
    own.gold = 700;
    own.until = std::numeric_limits<int>::max();
    servers.store.Put(Listing::Key(own.id), own);
    PanelEntrances::Press("TradePanel");
    WaitToSee("Row0/Change");
    Tap("Row0/Change");
    WaitToSee("TradePriceChangePanel/Window/Price");
    Tap("TradePriceChangePanel/Window/Price");
    Tap("Key9");
    Input::TapAt({20, 20});  // closes the keypad: the typed price counts without "OK", too
    servers.store.Remove<Listing>(Listing::Key(own.id));
    Tap("TradePriceChangePanel/Window/confirmButton");
    EXPECT_EQ(Message(), "This offer is gone, or its price has changed.");
    Tap("OkayButton");
    WaitFor("the new list", [] { return !Node::FindActive("Row0/Change"); });
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("TradePriceChangePanel"));
}

TEST_F(MarketPanels, AnOwnOfferThatIsSoldWhileOneLooksLeavesTheList) {
    sandbox::Protocol::isStrict = false;  // only the local servers tell it at once
    using sandbox::Listing;
    PlayAs("rich");
    Listing own{.id = 999'999, .seller = Character().number, .by = Character().name, .type = 1, .gold = 1};
    own.parcel.things.pieces = {{{.kind = sandbox::Catalogue::BestPieceFor(1, 1).id}}};
    own.since = sandbox::ServerTime();
    own.until = own.since + 1800;
    servers.store.Put(Listing::Key(own.id), own);
    PanelEntrances::Press("TradePanel");
    WaitToSee("Row0/Change");
    EXPECT_TRUE(Said("Row0/Facts/Time").ends_with(" min left")) << Said("Row0/Facts/Time");
    constexpr int patienceOfVillagers = 601;
    own.since -= patienceOfVillagers;
    own.until -= patienceOfVillagers;
    servers.store.Put(Listing::Key(own.id), own);
    Wait(LobbyBadges::CheckMailAlarm());  // the server checks what was sold whenever it gets such a request
    WaitFor("the new list", [] { return !Node::FindActive("Row0/Change"); });
    EXPECT_EQ(Letter(), "Item listed has been purchased");
}

TEST_F(MarketPanels, WhoIsAboutToChangeAPriceSeesWhatTheRestOfTheStackCosts) {
    sandbox::Protocol::isStrict = false;  // only the local servers tell it at once
    using sandbox::Listing;
    PlayAs("rich");
    Listing own{.id = 999'999, .seller = Character().number, .by = Character().name, .type = 4, .count = 5};
    own.parcel.things.potions = {{.kind = 254, .count = 5}};
    own.gold = 500;
    own.until = std::numeric_limits<int>::max();
    servers.store.Put(Listing::Key(own.id), own);
    PanelEntrances::Press("TradePanel");
    WaitToSee("Row0/Change");
    Tap("Row0/Change");
    EXPECT_EQ(Said("currentPriceValueLabel"), "Each 100");
    Tap("TradePriceChangePanel/Window/Price");
    Tap("Key9");
    Tap("Enter");
    EXPECT_EQ(Said("itemPriceTotal"), "Total gold  45");
    own.count = own.parcel.things.potions[0].count = 3;
    own.gold = 300;
    servers.store.Put(Listing::Key(own.id), own);
    servers.events.FindGuest(own.by)->Emit("MARKET_SOLD", engine::JsonValue());
    WaitFor("the new total", [] { return Said("itemPriceTotal") == "Total gold  27"; });
    own.count = own.parcel.things.potions[0].count = 2;  // other servers don't tell it
    own.gold = 200;
    servers.store.Put(Listing::Key(own.id), own);
    Tap("TradePriceChangePanel/Window/confirmButton");
    WaitFor("the new price", [] { return Said("Row0/Each") == "Each 9"; });
}

TEST_F(MarketPanels, WhatRunsOutWhileOneLooksIsNoLongerSold) {
    using sandbox::Listing;
    PlayAs("rich");
    Listing last{.id = 999'999, .seller = sandbox::Villagers::first, .by = "Somebody", .type = 4};
    last.parcel.things.potions = {{.kind = 254}};
    last.gold = 700;
    last.until = sandbox::ServerTime() + 30;
    servers.store.Put(Listing::Key(last.id), last);
    Listing own = last;
    own.id--;
    own.seller = Character().number;
    own.by = Character().name;
    servers.store.Put(Listing::Key(own.id), own);
    PanelEntrances::Press("TradePanel");
    WaitToSee("Row1/Change");
    WaitFor("its end", [] { return Said("Row0/Time") == "Expired"; });
    EXPECT_FALSE(Node::FindActive("Row0/Buy"));
    WaitFor("the letter about the own one", [&] { return Letter() == "expiry"; });
    EXPECT_NE(Said("Row1/Time"), "Expired");
}

TEST(MarketPrice, IsCutAndNotRounded) {
    for (auto [gold, text] : std::initializer_list<std::pair<std::int64_t, const char*>>{
             {9999, "9999"}, {12345, "12 K"}, {1234567, "1234 K"}, {12345678, "12 M"}, {12999999999, "12 G"}})
        EXPECT_EQ(TradeScreen::AbbreviatedPrice(gold), text);
    MarketListing stack{.count = 10, .gold = 1005};
    EXPECT_EQ(stack.PriceForQuantity(9), 900);
    EXPECT_EQ(stack.PriceForQuantity(10), 1005);
}

TEST_F(MarketPanels, WhatCostsDiamondsSaysSoAndTakesThemFromThePurse) {
    PlayAs("rich");
    constexpr const char* offers = R"({"itemList":{"retCode":1,"AddCount":"0","item_list":[{"Market_ID":"7",
        "Equipment_Name":"Iron Ore","Star_GradeID":"0","Gold_Price":"0","Diamond_Price":"12","Expiration":"9000",
        "Upgrade_Level":"0","Much":"1","isOwn":"0","Item_Type":"7"}]}})";
    constexpr const char* ore =
        R"({"itemList":{"retCode":1,"inventory_type":"5","name":"Iron Ore","Item_Count":"1","desc":""}})";
    constexpr const char* bought = R"({"buyItem":{"retCode":1,"Gold":"5000"}})";  // nothing about diamonds
    servers.game.injectedFaults = {{"renew_Item_List", sandbox::Fault::None, 200, offers, 3},
                                   {"renew_Item_View", sandbox::Fault::None, 200, ore},
                                   {"renew_Buy_Item", sandbox::Fault::None, 200, bought}};
    PanelEntrances::Press("TradePanel");
    WaitToSee("Row0/Buy");
    EXPECT_EQ(Said("Row0/Price"), "12");
    const int diamonds = GameInformation::PlayerGem();
    Tap("Row0/Buy");
    Tap("buyDiamondButton");
    WaitToSee("TradePurchaseSuccessPanel");
    EXPECT_EQ(GameInformation::PlayerGem(), diamonds - 12);
}
