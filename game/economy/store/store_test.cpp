// Paying with money: whatever happens on the way, what was paid for is given once.
#include "game/economy/store/Store.h"

#include "engine/core/Time.h"
#include "engine/ui/Controls.h"
#include "game/core/records/IAPInformation.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/economy/store/IAP.h"
#include "game/economy/store/PluginStore.h"
#include "game/flow/Ways.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/modes/temple/CooperativeDungeon.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/economy/Billing.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/social/Mails.h"
#include "tests/Playing.h"

using namespace Hands;
using sandbox::Fault;

namespace {
struct TestStore : StoreService {
    List<std::string> offered;
    List<Purchase> open;  // paid, and not finished
    bool isStarted = true, takesMoney = true, answers = true;
    int sold = 0;

    TestStore() { own = this; }
    ~TestStore() override { own = nullptr; }
    void Offer(const List<std::string>& products) override {
        offered = products;
        for (auto& purchase : List<Purchase>(open)) onBought(purchase);
    }
    bool Ready() const override { return isStarted; }
    void Buy(const std::string& product) override {
        Purchase purchase{product, "receipt " + std::to_string(++sold)};
        if (!takesMoney) return onFailed(purchase);
        open.Add(purchase);
        if (answers) onBought(purchase);
    }
    void FinishPurchase(const Purchase& purchase) override {
        std::erase_if(open, [&](auto& one) { return one.receipt == purchase.receipt; });
    }
};
}  // namespace

struct StoreBuy : Playing {
    TestStore store;
    static constexpr const char* diamonds = "kelvarune.stepup.1";  // brings 60 diamonds
    int before = 0;

    void Begin() {
        sandbox::Billing::isPaid = [](auto&, auto& receipt) { return receipt.starts_with("receipt"); };
        Play();
        Wait(ServerFunction::IAP().ReloadProducts());
        before = GameInformation::PlayerGem();
    }
    ~StoreBuy() override { sandbox::Billing::isPaid = nullptr; }
    bool Buy(const char* product) {
        bool bought = false;
        Wait([](const char* product, bool& bought) -> Task { bought = co_await Store::Buy(product); }(product, bought));
        return bought;
    }
    int Gained() { return Character().gems - before; }
};

TEST_F(StoreBuy, IsGivenOnceAlsoWhenTheAnswerIsLost) {
    Begin();
    EXPECT_TRUE(store.offered.Contains(diamonds));
    EXPECT_EQ(IAPInformation::curStepUpProductID, diamonds);
    EXPECT_EQ(IAPInformation::curCooperativeProductName, "cooperative01");
    servers.game.injectedFaults = {{"IAP_Pack_Pay", Fault::CutShort}};
    EXPECT_TRUE(Buy(diamonds));
    EXPECT_EQ(Gained(), 60);
    EXPECT_EQ(GameInformation::PlayerGem(), before + 60);
    EXPECT_TRUE(store.open.empty());
    EXPECT_EQ(IAPInformation::curStepUpProductID, "kelvarune.stepup.2") << "the next step is sold now";
}

TEST_F(StoreBuy, AStepThatWasBoughtIsNotSoldAgain) {
    Begin();
    IAPInformation::ReadPackages(JSONNode::Parse(R"({"costumeList":[],"IAP_PackList":{
        "a.stepup.0":{"ID":"a.stepup.0","SpriteName":"0","PossBuyCount":"0","CharacterBuyCount":"1","isCanBuy":"0"},
        "a.stepup.1":{"ID":"a.stepup.1","SpriteName":"1","PossBuyCount":"1","CharacterBuyCount":"1","isCanBuy":"0"},
        "a.stepup.2":{"ID":"a.stepup.2","SpriteName":"2","PossBuyCount":"1","CharacterBuyCount":"0","isCanBuy":"1"}}})"));
    EXPECT_EQ(IAPInformation::curStepUpProductID, "a.stepup.2");
    EXPECT_EQ(IAPInformation::nextStepUpProductName, "");
    Wait(ServerFunction::IAP().ReloadProducts());
}

TEST_F(StoreBuy, TheDaysShopComesAlsoWhenTheMainListIsRefused) {
    Begin();
    Refuse("renew_ItemMall_IAP_Pack", "ItemMall_IAP_Pack");
    Wait(ServerFunction::IAP().ReloadProducts());
    EXPECT_FALSE(IAP_Instance::g_firstLoad);
    EXPECT_TRUE(IAP_Instance::g_firstLoad2);
}

TEST_F(StoreBuy, SaysWhyNotAndTakesNothing) {
    Begin();
    store.takesMoney = false;
    EXPECT_FALSE(Buy(diamonds));
    store.takesMoney = true;
    store.isStarted = false;
    EXPECT_FALSE(Buy(diamonds));
    EXPECT_EQ(Message(), "The connection failed. Please try again.");
    Tap("OkayButton");
    sandbox::Billing::isPaid = nullptr;
    EXPECT_FALSE(Buy(diamonds));
    EXPECT_EQ(Message(), "To buy this, first link your account in the settings.");
    EXPECT_EQ(Gained(), 0);
    EXPECT_TRUE(store.open.empty());
}

TEST_F(StoreBuy, EachStepOfTheDiamondsOpensTheNextAndIsSoldOnce) {
    Begin();
    auto told = [](const char* text) { return Node::FindActive(text)->Get<Text>()->text; };
    Tap("showHUDToggle");
    Tap("Shop");
    Tap("specialDiaProductButton");
    EXPECT_EQ(told("Row1/Words"), "Buy pack 1 first");
    for (const char* step : {"Row0", "Row1"}) {
        Tap(step);
        Message();
        Tap("OkayButton");
    }
    EXPECT_EQ(told("Row0/Price"), "Sold out");
    EXPECT_EQ(told("Row1/Price"), "Sold out");
    EXPECT_EQ(told("Row1/Words"), "Diamonds x400");
}

TEST_F(StoreBuy, WhoHasBothPackagesForPartiesIsOfferedNoMore) {
    Begin();
    for (const char* package : {"cooperative01", "cooperative02"}) {
        EXPECT_EQ(IAPInformation::curCooperativeProductName, package);
        EXPECT_TRUE(Buy(std::string(IAPInformation::curCooperativeProductID).c_str()));
        Wait(ServerFunction::IAP().ReloadProducts());
    }
    EXPECT_EQ(IAPInformation::curCooperativeProductID, "");
    GameInformation::toCooperativeLobby = true;  // as if the player came from a temple
    Ways::To("Lobby");
    WaitForScene("LoadingScreen");
    WaitForVillage();
}

TEST_F(StoreBuy, AnotherRunForPartiesIsForOneDay) {
    Begin();
    int each = GameInformation::templeEnterRemainCount[1];
    EXPECT_TRUE(Buy("kelvarune.cooperative.1"));
    EXPECT_EQ(GameInformation::templeEnterRemainCount[1], each + 1);
    DateTime::SetClock([tomorrow = DateTime::Now().AddDays(1)] { return tomorrow; });
    CooperativeDungeon::ResetDailyEntries();
    EXPECT_EQ(GameInformation::templeEnterRemainCount[1], each);
}

TEST_F(StoreBuy, APackageOfTheDayIsSoldOutAtOnce) {
    Begin();
    Tap("showHUDToggle");
    Tap("Daily shop");
    Tap("Row0");
    Tap("actionButton");
    EXPECT_EQ(Message(), "Your purchase went through!");
    Tap("OkayButton");
    EXPECT_EQ(Node::FindActive("Row0/Price")->Get<Text>()->text, "Sold out");
    EXPECT_FALSE(Node::FindActive("Row0")->Get<Button>()->interactable);

    Tap("DailyMallScreen/CloseButton");
    DateTime::SetClock([start = DateTime::Now().AddSeconds(24 * 3600), since = Time::RealSecondsSinceStart()] {
        return start.AddSeconds(Time::RealSecondsSinceStart() - since);
    });
    Tap("Daily shop");
    WaitFor("the next day's", [] {
        Ref<Node> row = Node::FindActive("Row0");
        return row && row->Get<Button>()->interactable;
    });
}

TEST_F(StoreBuy, APackageOfTheMonthIsSoldAgainInTheNext) {
    constexpr const char* stones = "kelvarune.term.stones";
    Begin();
    auto bought = [&] { return IAPInformation::shopItemList2[stones].CurCount; };
    EXPECT_TRUE(Buy(stones));
    Wait(ServerFunction::IAP().ReloadProducts());
    EXPECT_EQ(bought(), 1);
    DateTime::SetClock([next = GameInformation::PackgeItem_EndTime.AddSeconds(1)] { return next; });
    Wait(ServerFunction::IAP().ReloadProducts());
    EXPECT_EQ(bought(), 0);
}

TEST_F(StoreBuy, AFinalNoIsToldOnce) {
    Begin();
    constexpr const char* pay = "ItemMall_SP/Shop/renew_ItemMall_IAP_Pack_Pay";
    Refuse(pay, "ItemMall_IAP_Pack_PossibleBuy", -124);
    EXPECT_FALSE(Buy(diamonds));
    Message();
    Tap("OkayButton");
    EXPECT_EQ(store.open.Count(), 1) << "the phone's store tells of it again and again";
    int asked = servers.game.asked[pay];
    Wait(ServerFunction::IAP().ReloadProducts());
    Loop::Run(60);
    EXPECT_EQ(servers.game.asked[pay], asked);
    EXPECT_FALSE(Node::FindActive("messageLabel"));
}

TEST_F(StoreBuy, TheOfferForALevelEndsOnceItWasBought) {
    using namespace GameInformation;
    Begin();
    adLevelPopUpList = {{300, 200, "later", 1, 0}, {90, 10, diamonds, 1, 0}};
    PlayerLevel = 80;
    EXPECT_TRUE(Buy(diamonds));
    AdPopUpLevelCheck();  // the game calls this whenever the player enters the village
    EXPECT_EQ(adLevelEvnetId, diamonds);
    EXPECT_EQ(buyCount, possBuyCount);
}

TEST_F(StoreBuy, ACostumeIsSoldOnce) {
    Begin();
    UIScreenManager::Instance()->Show("CostumPanel");
    Tap("Card0/Costume/m_Button");
    Message();
    Tap("OkayButton");
    EXPECT_EQ(Node::FindActive("Card0/Costume/m_Button/priceText")->Get<Text>()->text,
              Localization::Localize("Purchase completed."));
    EXPECT_FALSE(Node::FindActive("Card0/Costume/m_Button")->Get<Button>()->interactable);
}

TEST_F(StoreBuy, WhoHasACostumeIsSoldNoPartOfIt) {
    Begin();
    auto isOwned = [](const char* id) {
        auto& all = IAPInformation::RenewCostumeList;
        return std::ranges::find(all, id, &SHOP::CostumeItem::ProdId)->IsExist;
    };
    constexpr const char *trousers = "kelvarune.festival.pants", *shirt = "kelvarune.swan.shirt";
    EXPECT_FALSE(isOwned(trousers) || isOwned(shirt) || isOwned("kelvarune.swan.set"));
    EXPECT_TRUE(Buy("kelvarune.festival.set"));
    EXPECT_TRUE(isOwned(trousers)) << "it lies in a letter";
    EXPECT_FALSE(isOwned(shirt));
}

TEST_F(StoreBuy, WhatFindsNoRoomIsToldToLieInTheMailbox) {
    Begin();
    for (bool ofAccount : {false, true})
        for (auto& letter : sandbox::Mails::In(servers.store, Character(), ofAccount))
            sandbox::Mails::Remove(servers.store, Character(), letter);
    Wait(LobbyBadges::CheckMailAlarm());
    sandbox::Belongings own = sandbox::Belongings::Of(servers.store, Character());
    own.Places(sandbox::MaterialBag) = own.Filled(sandbox::MaterialBag);
    own.Save(servers.store, Character());
    UIScreenManager::Instance()->Show("PackgeItemPanel");
    EXPECT_TRUE(Buy("kelvarune.term.stones"));
    EXPECT_EQ(Message(), "It's all yours! Check your mail.");
}

TEST_F(StoreBuy, WhatWasPaidBeforeTheGameEndedComesToThatCharacterAlone) {
    Begin();
    store.answers = false;  // the phone's store does not answer before the game ends
    TaskHandle buying = CoroutineHandler::Instance()->RunCoroutine([]() -> Task { co_await Store::Buy(diamonds); }());
    WaitFor("the money", [&] { return !store.open.empty(); });
    buying.Stop();
    int own = GameInformation::CharacterPlayer;
    GameInformation::CharacterPlayer = !own;  // the account's other character plays first
    Wait(ServerFunction::IAP().ReloadProducts());
    Loop::Run(60);
    EXPECT_EQ(Gained(), 0);
    EXPECT_FALSE(store.open.empty());
    GameInformation::CharacterPlayer = own;
    Wait(ServerFunction::IAP().ReloadProducts());
    WaitFor("what was paid for", [&] { return Gained() == 60; });
    WaitFor("the end of it", [&] { return store.open.empty(); });
}

TEST_F(StoreBuy, WhoComesBackWithoutAWordFromTheStorePlaysOnAndGetsItLater) {
    Begin();
    store.answers = false;
    bool bought = true;
    TaskHandle buying = CoroutineHandler::Instance()->RunCoroutine(
        [](bool& bought) -> Task { bought = co_await Store::Buy(diamonds); }(bought));
    WaitFor("the money", [&] { return !store.open.empty(); });
    Loop::SetPaused(true);
    Loop::SetPaused(false);
    WaitFor("the game", [&] { return !buying.Running(); });
    EXPECT_FALSE(bought);
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("LoadingWindowPanel3"));
    store.onBought(store.open[0]);
    WaitFor("what was paid for", [&] { return Gained() == 60 && store.open.empty(); });
}

TEST_F(StoreBuy, WhoIsOfflineOnceThePaymentIsToldWaitsAndHasItThen) {
    Begin();
    store.answers = false;
    bool bought = false;
    TaskHandle buying = CoroutineHandler::Instance()->RunCoroutine(
        [](bool& bought) -> Task { bought = co_await Store::Buy(diamonds); }(bought));
    WaitFor("the money", [&] { return !store.open.empty(); });
    Loop::SetPaused(true);
    Loop::SetPaused(false);
    Device::SetOnlineForTests(false);
    store.onBought(store.open[0]);
    constexpr int longerThanPatience = 4;
    for (double since = Time::RealSecondsSinceStart(); Time::RealSecondsSinceStart() < since + longerThanPatience;)
        Loop::Run(1);
    EXPECT_TRUE(buying.Running());
    EXPECT_EQ(Gained(), 0);
    Device::SetOnlineForTests({});
    WaitFor("what was paid for", [&] { return !buying.Running(); });
    EXPECT_TRUE(bought);
    EXPECT_EQ(Gained(), 60);
}

TEST(PluginStoreTest, SpeaksByNamesAndGivesEachPurchaseOnce) {
    std::vector<std::string> asked;
    List<StoreService::Purchase> bought;
    GameInformation::UserCharacterID = 7;
    PluginStore store([&](const std::string& request, const List<std::string>&) { asked.push_back(request); }, "key");
    store.onBought = [&](auto& purchase) { bought.Add(purchase); };
    store.onFailed = [](auto&) {};
    store.Offer({});
    store.PurchaseClientStateListener(R"({"iapResult":{"code":10}})");
    EXPECT_FALSE(store.Ready());
    store.Offer({});
    store.PurchaseClientStateListener(R"({"iapResult":{"code":0}})");
    EXPECT_TRUE(store.Ready());
    auto told = [](const char* payer) {
        return R"({"iapResult":{"code":0},"count":1,"totalCount":1,"purchaseData":{"productId":"p","purchaseToken":"t","developerPayload":")" +
               std::string(payer) + "\"}}";
    };
    store.QueryPurchaseListener(told("8"));  // another character's purchase
    EXPECT_TRUE(bought.empty());
    store.QueryPurchaseListener(told("7"));
    ASSERT_EQ(bought.Count(), 1);
    EXPECT_EQ(bought[0].receipt, R"({"payload":"7","purchaseToken":"t"})");
    store.FinishPurchase(bought[0]);
    store.FinishPurchase(bought[0]);
    EXPECT_EQ(asked, (std::vector<std::string>{"initialize", "startConnection", "launchLoginFlow", "endConnection",
                                               "initialize", "startConnection", "queryPurchases", "acknowledge"}));
}
