// Offers outside the mall, opened and bought as players do.
#include "game/core/state/Offers.h"

#include "game/core/runtime/ServerTime.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/Shop.h"
#include "game/items/buying/Need.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/items/Belongings.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace Hands;
using sandbox::Belongings;

struct Offers : Playing {
    int Held(int kind) { return Belongings::Of(servers.store, Character()).OwnedCount(kind); }
};

TEST_F(Offers, TicketsBecomeAnAura) {
    constexpr int ticket = 735, aura = 1125, price = 30;
    PlayAs("rich");
    int tickets = Held(ticket);
    Tap("limitedExchange_Icon");
    WaitToSee("Row0/Title");
    Loop::Run(20);
    Tap("Row0");
    Tap("actionButton");
    EXPECT_EQ(Message(), "It's all yours!");
    EXPECT_EQ(Held(ticket), tickets - price);
    auto costumes = Belongings::Of(servers.store, Character()).costumes;
    EXPECT_NE(std::ranges::find(costumes, aura, &sandbox::OwnedCostume::kind), costumes.end());
}

TEST_F(Offers, TellHoursAndMinutesUntilTheLastHour) {
    PlayAs("rich");
    auto left = [](double days, double minutes) {
        GameInformation::PackgeItem_EndTime = DateTime::Now().AddDays(days).AddSeconds(60 * minutes + 30);
        Loop::Run(2);
        return Node::FindActive("packgeTimeText")->Get<Text>()->text;
    };
    EXPECT_EQ(left(6, 100), "6d 1:40");
    EXPECT_EQ(left(6, 49), "6d 0:49") << "no 49 hours";
    EXPECT_EQ(left(0, 49).substr(0, 6), "0d 49:");
}

TEST_F(Offers, OfAMonthAreThereAgainInTheNext) {
    PlayAs("rich");
    DateTime::SetClock([end = GameInformation::PackgeItem_EndTime, since = Time::RealSecondsSinceStart()] {
        return end.AddSeconds(Time::RealSecondsSinceStart() - since - 5);
    });
    auto shown = [] { return Node::FindActive("packgeMall_Icon") && Node::FindActive("limitedExchange_Icon"); };
    EXPECT_TRUE(shown());
    WaitFor("the month's end", [&] { return !shown(); });
    WaitFor("the next month's", shown);
}

TEST_F(Offers, EndByTheServersClockWhateverThePhoneShows) {
    servers.game.injectedFaults = {
        {.path = "renew_ProcessAttendanceComp",
         .body = R"({"ProcessAttendance":{"retCode":-57,"now":"2026-12-31 23:30:00","Tutorial_ID":2}})"}};
    PlayAs("rich");
    WaitToSee("packgeMall_Icon");
    EXPECT_EQ(Node::FindActive("packgeTimeText")->Get<Text>()->text.substr(0, 4), "0d 2");
    serverTimeOffset.reset();
}

TEST_F(Offers, WhatIsLackingIsBoughtWhereItIsLacking) {
    constexpr int additional = 692, dungeonTicket = 731;
    PlayAs("rich");
    int stones = Held(additional), gems = Character().gems;
    UIScreenManager::Instance()->Show("OptionStoneAdPopUpPanel");
    Tap("BundleBuyButton");
    EXPECT_EQ(Message(), "Bought");
    Tap("OkayButton");
    EXPECT_EQ(Held(additional), stones + 5);
    EXPECT_EQ(Character().gems, gems - 340);

    int tickets = Held(dungeonTicket);
    Tap("Dungeons");
    Tap("event_daily");
    Tap("DailyDungeonStartPanel/Tickets");
    WaitToSee("BuyItemPopUpScreen");
    Tap("YesButton");
    WaitFor("the ticket", [&] { return Held(dungeonTicket) == tickets + 1; });
    WaitFor("the question to close", [] { return !Node::FindActive("BuyItemPopUpScreen"); });

    ScopedValue noProducts(GameDictionary::buyItemInfo.buyItemData, {});  // other servers sell tickets in the mall
    Tap("DailyDungeonStartPanel/Tickets");
    WaitToSee("ItemMallPanel");
}

TEST_F(Offers, WhoLacksATowerTicketCanBuyOne) {
    constexpr int ticket = 734;
    PlayAs("rich");
    auto own = Belongings::Of(servers.store, Character());
    std::erase_if(own.materials, [](auto& stack) { return stack.kind == ticket; });
    own.Save(servers.store, Character());
    auto counters = sandbox::Counters::Of(servers.store, Character());
    counters["today/tower"] = 1;
    counters.Save(servers.store, Character());
    RestartGame();
    ContinueWithCharacter();
    Tap("showHUDToggle");
    Tap("Despair");
    Tap("towerStartButton");
    Tap("BuyItemPopUpScreen/Window/YesButton");
    WaitFor("the ticket", [&] { return Held(ticket) == 1; });
}

TEST_F(Offers, WhoIsShortOfDiamondsForADarkStoneComesBackToItsOffer) {
    PlayAs("rich");
    GameInformation::SetPlayerGem(10);
    auto staysFor = [](Need stone) {
        OfferMissingMaterials({stone}, {});
        Tap("BuyItemPopUpScreen/Window/YesButton");
        WaitToSee("DynamicYesPopUpPanel");
        bool stays = bool(Node::FindActive("BuyItemPopUpScreen"));
        Tap("DynamicYesPopUpPanel/Get");
        Tap("ItemMallPanel/CloseButton");
        UIScreenManager::Instance()->AllBack();
        Loop::Run(30);
        return stays;
    };
    EXPECT_FALSE(staysFor({885, 1}));
    EXPECT_TRUE(staysFor({1136, 1}));
}

TEST_F(Offers, WhatCostsMoneySaysWhyAGuestCannotHaveIt) {
    PlayAs("rich");
    Tap("showHUDToggle");
    Tap("Daily shop");
    Tap("Row0");
    Tap("actionButton");
    EXPECT_EQ(Message(), "To buy this, first link your account in the settings.");
}

// The advertisement for missing gold leads to the mall's gold, the one for a full bag to the panel that enlarges bags.
TEST_F(Offers, AnAdvertNeverStaysEmpty) {
    PlayAs("rich");
    auto screens = UIScreenManager::Instance();
    screens->Show("AdPopUpPanel");
    screens->CallScreen("AdPopUpPanel", "init", {"PopUpFrontGold", "BuyGold", ""});
    WaitToSee("ItemMallPanel");
    EXPECT_FALSE(Node::FindActive("AdPopUpPanel"));
    screens->AllBack();
    screens->Show("AdPopUpPanel");
    screens->CallScreen("AdPopUpPanel", "init", {"BackExtendFront", "BackExtendButton", ""});
    Loop::Run(20);
    Tap("ButtonImage");
    WaitToSee("InventoryExpansionPanel");

    screens->AllBack();
    // the advertisement also works outside the village
    Tap("Adventure");
    WaitForScene("WorldMap");
    screens = UIScreenManager::Instance();
    screens->Show("AdPopUpPanel");
    screens->CallScreen("AdPopUpPanel", "init", {"BackExtendFront", "BackExtendButton", ""});
    Loop::Run(20);
    Tap("ButtonImage");
    WaitToSee("InventoryExpansionPanel");
}
