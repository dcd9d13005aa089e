// Direct trades. The partner is not a second game, but only a connection to the event server.
#include "engine/ui/Controls.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/economy/trade/DirectTrade.h"
#include "game/economy/trade/Offer.h"
#include "game/flow/Ways.h"
#include "game/items/areas/Inventory.h"
#include "game/items/areas/Save.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/social/chat/window/ChatContent.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"
#include "tests/TradePartner.h"

using namespace Hands;

struct TradeWindows : Playing {
    std::unique_ptr<TradePartner> partner;

    void SetUp() override {
        Playing::SetUp();
        PlayAs("rich");
        partner = std::make_unique<TradePartner>(servers);
    }
    void TearDown() override {
        partner.reset();
        Playing::TearDown();
    }
    void Say(const char* event, const std::string& fields) { partner->Say(event, fields); }
    void Begin() { partner->StartTradeWith(Character().name); }
    void BothAreSure() {
        Say("TRADE_SETREADY", "\"ready\":1");
        Tap("doneButton");
        Loop::Run(40);  // he looks at the offer
        Tap("tradeButton");
        WaitToSee("TradePlayerResponsePanel");
        Tap("yesButton");
        WaitFor("being sure", [] { return DirectTrade::own.ready == TradeSide::Confirmed; });
    }
    void WaitForNoticeOfChange() {
        WaitFor("the notice", [&] {
            auto notice = Node::FindActive("messageOverlay/message");
            return notice && notice->Get<Text>()->text == partner->name + " has changed the offer. Tap Ready again.";
        });
    }
    static Ref<ItemSlot> Cell(int n) { return Node::FindActive("Page/Cell" + std::to_string(n))->Get<ItemSlot>(); }
    static Thing FirstFree() {  // taps the first thing that nobody wears, and returns it
        for (int n = 1; n <= 16; n++)
            if (Thing thing = Cell(n)->thing; thing && !thing.IsWorn()) {
                Tap("Page/Cell" + std::to_string(n));
                return thing;
            }
        return {};
    }
};

TEST_F(TradeWindows, AnInvitationLeadsToASwapAndTheBagsAreRight) {
    Begin();
    WaitFor("the bag", [] { return Node::FindActive("Page/Cell1") && Cell(1)->thing; });
    Thing sword = FirstFree();
    ASSERT_TRUE(sword);
    WaitToSee("TradeItemInfoPanel");
    TapOverSlowLine("TradeItemInfoPanel/Window/tradeButton");
    WaitFor("the offer", [&] { return DirectTrade::own.Count(sword) == 1; });
    WaitFor("the sign's end", [] { return !Connecting::IsAnyActive(); });
    EXPECT_EQ(partner->heard["TRADE_ADDITEM"]["itemData"]["itemID"].AsInt(), sword.Id());
    auto theirs = partner->Own().pieces;
    auto shirt = std::ranges::find_if(theirs, [](auto& piece) { return !piece.place && piece.kind % 10 == 2; });
    partner->Put(Offer::Armor, shirt->id);
    WaitFor("the shirt", [] { return !DirectTrade::other.things.empty(); });
    EXPECT_TRUE(StrengthGainOverWorn(DirectTrade::other.things[0]));
    Say("TRADE_GOLD", "\"gold\":\"500\"");
    Say("TRADE_CHAT", "\"msg\":\"<b>Fair?\"");
    WaitFor("the gold", [] { return DirectTrade::other.gold == 500 && !DirectTrade::talk.empty(); });
    auto talk = Node::FindActive("chatField")->Get<InputField>();
    // as the keyboard's send key does
    talk->SetText("Very.");
    talk->onSubmitted.Run(talk->text);
    WaitFor("the answer", [&] { return partner->heard.contains("TRADE_CHAT"); });
    EXPECT_EQ(partner->heard["TRADE_CHAT"]["msg"].AsText(), "Very.");
    BothAreSure();
    auto gold = Character().gold;
    Say("TRADE_SETREADY", "\"ready\":2");
    Say("TRADE_LASTCHECK", "\"check\":1");
    EXPECT_EQ(Message(), "Trade complete!");
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("MyPlayerTradePanel"));
    EXPECT_EQ(Character().gold, gold + 500);
    EXPECT_EQ(GameInformation::PlayerGold(), gold + 500);
    Wait(InventoryDataHandler::Instance().LoadInventoryData());
    EXPECT_FALSE(Thing::Find(sword.Kind(), sword.Id()));
    Tap("OkayButton");
    RestartGame();
    ContinueWithCharacter();
    EXPECT_EQ(GameInformation::PlayerGold(), gold + 500);
    Wait(InventoryDataHandler::Instance().LoadInventoryData());
    EXPECT_FALSE(Thing::Find(sword.Kind(), sword.Id()));
}

TEST_F(TradeWindows, MoreOfAStackCanFollowAndEachPartGoesBackAlone) {
    auto parts = [] {
        std::string counts;
        for (auto& thing : DirectTrade::own.things) counts += std::to_string(thing.Count()) + " ";
        return counts;
    };
    auto choose = [&](const char* from, int count, const std::string& offered) {
        Tap(from);
        WaitToSee("TradeQuantityPanel");
        for (int i = 1; i < count; i++) Tap("addQuantity");
        Tap("TradeQuantityPanel/Window/tradeButton");
        WaitFor("the offer " + offered, [&] { return parts() == offered; });
        Loop::Run(20);
    };
    Begin();
    Tap("ChangeTabButton");
    WaitFor("the potions", [] { return bool(Cell(1)->thing.itemData); });
    Loop::Run(20);
    int potion = Cell(1)->thing.Id(), had = Cell(1)->thing.Count(), theirs = partner->Own().OwnedCount(potion);
    choose("Page/Cell1", 3, "3 ");
    choose("Page/Cell1", 2, "3 2 ");
    choose("Page/Cell1", 4, "3 2 4 ");
    choose("MyPlayerTradePanel/Window/Things/Thing2", 2, "3 4 ");
    choose("MyPlayerTradePanel/Window/Things/Thing2", 3, "3 1 ");
    BothAreSure();
    Say("TRADE_SETREADY", "\"ready\":2");
    Say("TRADE_LASTCHECK", "\"check\":1");
    EXPECT_EQ(Message(), "Trade complete!");
    EXPECT_EQ(partner->Own().OwnedCount(potion), theirs + 4);
    EXPECT_EQ(sandbox::Belongings::Of(servers.store, Character()).OwnedCount(potion), had - 4);
}

TEST_F(TradeWindows, BeginsOverWhateverIsOpenAndTheBackKeyTakesAYesBack) {
    Tap("Companions");
    WaitToSee("CompanionDetailPanel");
    Begin();
    Tap("SecondTabButton");
    WaitFor("the armour", [] { return bool(Cell(1)->thing.armorItemData); });
    Thing shirt = FirstFree();
    Tap("TradeItemInfoPanel/Window/tradeButton");
    WaitFor("the offer", [&] { return DirectTrade::own.Count(shirt) == 1; });
    BothAreSure();
    Input::Press("Escape", 2);
    WaitFor("the yes to be taken back", [] { return DirectTrade::own.ready == TradeSide::NotReady; });
    EXPECT_TRUE(GameInformation::Trading);
    EXPECT_EQ(DirectTrade::own.Count(shirt), 1);
    EXPECT_FALSE(Node::FindActive("DynamicYesNoConfirmationPanel"));
    TapOverSlowLine("MyPlayerTradePanel/Window/Exit");
    WaitFor("the trade's end", [] { return !GameInformation::Trading; });
}

TEST_F(TradeWindows, WhoAsksInVainReadsThatNobodyHasAccepted) {
    EventClient::Game().Emit("TRADE_INVITE", "{\"target\":\"" + partner->name + "\"}");
    WaitFor("the invitation", [] { return GameInformation::OnClickTrade; });
    Loop::Run(60 * 21);
    EXPECT_FALSE(GameInformation::OnClickTrade) << "he can ask again";
    EXPECT_EQ(TopNotificationManager::Instance()->topNotificationPanel->message->text,
              partner->name + " hasn't accepted.");
}

TEST_F(TradeWindows, WhoIsReadyReadsThatTheOfferHasChanged) {
    Begin();
    Tap("doneButton");
    Tap("tradeButton");
    WaitFor("being ready", [] { return DirectTrade::own.ready == TradeSide::Ready; });
    Say("TRADE_GOLD", "\"gold\":\"5\"");
    WaitFor("the change", [] { return DirectTrade::own.ready == TradeSide::NotReady; });
    WaitForNoticeOfChange();
    Loop::Run(60 * 4);
    Say("TRADE_SETREADY", "\"ready\":1");
    Tap("tradeButton");
    WaitToSee("TradePlayerResponsePanel");
    Say("TRADE_GOLD", "\"gold\":\"4\"");
    WaitForNoticeOfChange();
}

TEST_F(TradeWindows, WhoIsReadyReadsThatThePartnerIsNotIfNothingElseHasChanged) {
    Begin();
    Tap("doneButton");
    Tap("tradeButton");
    WaitFor("being ready", [] { return DirectTrade::own.ready == TradeSide::Ready; });
    Say("TRADE_SETREADY", "\"ready\":0");
    EXPECT_EQ(Message(), partner->name + " isn't ready to trade yet.");
}

TEST_F(TradeWindows, WhoWasReadyForAnotherOfferThanHeSawIsNotAskedToCompleteTheTrade) {
    Begin();
    DirectTrade::SetOfferedGold(5);
    WaitFor("the gold", [] { return DirectTrade::own.gold == 5; });
    Tap("doneButton");
    for (bool isChangedBefore : {false, true}) {  // true: the change comes just before he taps
        Say("TRADE_SETREADY", "\"ready\":1");
        WaitFor("the partner", [] { return DirectTrade::other.ready == TradeSide::Ready; });
        Loop::Off(poll);  // the server hears of his tap after the change
        auto change = [&, gold = DirectTrade::other.gold + 1] {
            sandbox::Json told;
            told["target"] = partner->name;
            told["gold"] = std::to_string(gold);
            told["retCode"] = 1;
            servers.events.FindGuest(Character().name)->Emit("TRADE_GOLD", told);
            WaitFor("the change", [gold] { return DirectTrade::other.gold == gold; });
        };
        if (isChangedBefore) change();
        Tap("tradeButton");
        if (!isChangedBefore) change();
        poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
        WaitForNoticeOfChange();
        EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("TradePlayerResponsePanel"));
        WaitFor("the partner's hearing it", [] { return DirectTrade::other.ready == TradeSide::NotReady; });
        Loop::Run(60 * 4);
    }
}

TEST_F(TradeWindows, WhoConfirmsTheSameGoldAgainChangesNothing) {
    Begin();
    DirectTrade::SetOfferedGold(5);
    WaitFor("the gold", [] { return DirectTrade::own.gold == 5; });
    Say("TRADE_SETREADY", "\"ready\":1");
    WaitFor("the partner", [] { return DirectTrade::other.ready == TradeSide::Ready; });
    DirectTrade::SetOfferedGold(5);
    Loop::Run(60);
    EXPECT_EQ(DirectTrade::other.ready, TradeSide::Ready);
}

TEST_F(TradeWindows, AnInvitationSpeaksThePlayersLanguage) {
    Localization::SetDictionary({{"Accept.", "Ja"}});
    partner->link.Emit("TRADE_INVITE", "{\"target\":\"" + Character().name + "\"}");
    WaitToSee("yesButton");
    EXPECT_EQ(Node::FindActive("yesButton/Text")->Get<Text>()->text, "Ja");
    Tap("noButton");
}

TEST_F(TradeWindows, AnInvitationLiesOverTalkAndMessages) {
    for (bool talks : {true, false}) {
        if (talks)
            Tap("ChatButton");
        else
            DynamicErrorScreen::Say("Your friend has come.");
        for (int no = 0; no < 2; no++) {
            partner->heard.clear();
            partner->link.Emit("TRADE_INVITE", "{\"target\":\"" + Character().name + "\"}");
            Tap("noButton");
            WaitFor("the refusal", [&] { return partner->heard.contains("TRADE_INVITE_CANCEL"); });
        }
        partner->heard.clear();
        partner->link.Emit("TRADE_INVITE", "{\"target\":\"" + Character().name + "\"}");
        WaitFor("the next refusal", [&] { return partner->heard.contains("TRADE_INVITE_CANCEL"); });
        EXPECT_FALSE(Node::FindActive("noButton")) << "who was told no twice is not heard";
        Loop::Run(60 * 31);
    }
}

TEST_F(TradeWindows, InvitationsWaitForWhatCoversThem) {
    for (auto [event, field, yes] : {std::tuple("TRADE_INVITE", "target", "yesButton"),
                                     {"PARTY_INVITE", "targetName", "PartyInvitePanel/Accept"}}) {
        UIScreenManager::Instance()->Show("DynamicYesPopUpPanel");
        partner->link.Emit(event, "{\"" + std::string(field) + "\":\"" + Character().name + "\"}");
        Loop::Run(60 * 8);
        Tap("DynamicYesPopUpPanel/Window/CloseButton");
        Tap(yes);
        Loop::Run(30);
    }
    WaitToSee("MyPlayerTradePanel");
}

TEST_F(TradeWindows, AnothersInvitationDoesNotAnswerTheOwnOne) {
    sandbox::Json told;
    told["invite"] = partner->name;
    told["target"] = Character().name;
    told["tradeId"] = told["retCode"] = 1;
    Loop::Off(poll);  // the server reads nothing for a while
    DirectTrade::Invite(partner->name);
    servers.events.FindGuest(Character().name)->Emit("TRADE_INVITE", told);
    WaitToSee("yesButton");
    WaitFor("the sign that the game waits", Connecting::IsAnyActive);
    poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
}

TEST_F(TradeWindows, WhoIsSureReadsWhetherHeWaitsForHisPartnerOrForTheLine) {
    Begin();
    Say("TRADE_GOLD", "\"gold\":\"5\"");
    BothAreSure();
    auto words = Node::FindActive("TradePlayerResponsePanel")->GetInChildren<Text>();
    Loop::Run(90);
    EXPECT_EQ(words->text, "Waiting for the other player's response");
    DirectTrade::own.ready = TradeSide::Ready;  // as long as the server hasn't heard of it
    Loop::Run(90);
    EXPECT_EQ(words->text, "Connecting...");
}

TEST_F(TradeWindows, AnInvitationWithoutAnAnswerIsForgotten) {
    sandbox::Json told;
    told["invite"] = Character().name;
    told["target"] = partner->name;
    told["tradeId"] = 7;
    told["retCode"] = 1;
    servers.events.FindGuest(Character().name)->Emit("TRADE_INVITE", told);
    WaitFor("the invitation", [] { return GameInformation::OnClickTrade; });
    Loop::Run(60 * 21);
    EXPECT_FALSE(GameInformation::OnClickTrade) << "others can be asked";
    WaitFor("the line", [&] { return servers.events.FindGuest(Character().name); });
    TopNotificationManager::ShowText("");
    servers.events.FindGuest(Character().name)->Emit("TRADE_INVITE_CANCEL", told);
    WaitFor("the late refusal", [] { return !GameInformation::TradeIDNord; });
    EXPECT_EQ(TopNotificationManager::Instance()->topNotificationPanel->message->text, "") << "he has read it already";
    servers.events.FindGuest(Character().name)->Emit("TRADE_INVITE", told);
    WaitFor("the next invitation", [] { return GameInformation::OnClickTrade; });
    EventClient::Game().Close();
    EventClient::Game().Connect();
    Loop::Run(10);
    EXPECT_FALSE(GameInformation::OnClickTrade) << "it went with the line";
}

TEST_F(TradeWindows, WhoAcceptsWhatTheServerHasForgottenIsTold) {
    sandbox::Json told;
    told["invite"] = partner->name;
    told["target"] = Character().name;
    told["tradeId"] = 7;
    told["retCode"] = 1;
    servers.events.FindGuest(Character().name)->Emit("TRADE_INVITE", told);
    Tap("yesButton");
    EXPECT_EQ(Message(), "The connection to the other player is unstable. Please try again.");
    Tap("OkayButton");
    Begin();
}

TEST_F(TradeWindows, PotionsThatCameStayWhenTheOwnOnesAreCounted) {
    constexpr int potion = 254, potions = 4;
    auto inTheSlot = [] { return EquipmentDataHandlerVer2::Instance().potionSlotOne.itemData; };
    Wait([](int along) -> Task { co_await ServerFunction::Inventory().UpdatePotionStatus(along); }(potion));
    ASSERT_EQ(inTheSlot()->itemID, potion);
    Begin();
    partner->Put(potions, potion, 5);
    WaitFor("the potions", [] { return !DirectTrade::other.things.empty(); });
    BothAreSure();
    Say("TRADE_SETREADY", "\"ready\":2");
    Say("TRADE_LASTCHECK", "\"check\":1");
    EXPECT_EQ(Message(), "Trade complete!");
    WaitFor("all of them", [&] { return inTheSlot()->itemCount == 65; });
    Wait(ServerFunction::Save().SavePotion());  // the game does this when the player leaves
    EXPECT_EQ(sandbox::Belongings::Of(servers.store, Character()).OwnedCount(potion), 65);
}

TEST_F(TradeWindows, WhatIsNoLongerThereEndsItInWordsAndChangesNothing) {
    Begin();
    Say("TRADE_GOLD", "\"gold\":\"500\"");
    WaitFor("the gold", [] { return DirectTrade::other.gold == 500; });
    BothAreSure();
    auto poor = *sandbox::Players::FindByName(servers.store, partner->name);
    poor.gold = 499;
    servers.store.Put(servers.store.Get<sandbox::NameOwner>(poor.name)->character, poor);
    auto gold = Character().gold;
    Say("TRADE_SETREADY", "\"ready\":2");
    Say("TRADE_LASTCHECK", "\"check\":1");
    EXPECT_EQ(Message(), "Part of the offer is gone, so nothing has changed hands.");
    EXPECT_EQ(Character().gold, gold);
    errors.clear();
}

TEST_F(TradeWindows, AnInvitationEndsWithTheVillageHoweverItIsLeft) {
    const std::pair<void (*)(), const char*> ways[] = {{[] { Tap("Adventure"); }, "WorldMap"},
                                                       {[] {
                                                            Tap("showHUDToggle");
                                                            Tap("Forward");
                                                            Tap("YesButton");
                                                        },
                                                        "Forest"},
                                                       {[] {
                                                            Tap("Dungeons");
                                                            Tap("DungeonSelectPanel/armoury");
                                                            Tap("EquipmentDungeonStartPanel/Start");
                                                        },
                                                        "Forest"},
                                                       {[] {
                                                            Tap("Dungeons");
                                                            Tap("DungeonSelectPanel/chaosgate");
                                                            Tap("ChaosGateStartPanel/Start");
                                                        },
                                                        "Forest"}};
    auto& heard = partner->heard;
    for (auto& [leave, scene] : ways)
        for (bool crosses : {false, true}) {  // true: the partner's "yes" is on its way as the player leaves
            SCOPED_TRACE(std::string(scene) + (crosses ? ", too late" : ""));
            heard.clear();
            EventClient::Game().Emit("TRADE_INVITE", "{\"target\":\"" + partner->name + "\"}");
            WaitFor("the invitation", [&] { return heard.contains("TRADE_INVITE") && GameInformation::TradeIDNord; });
            servers.game.truncatesFirstAnswers |= crosses;  // the answer to the paid entry comes late, too
            leave();
            if (crosses) Say("TRADE_INVITE_ACCEPT", "\"inviteGender\":0");
            WaitForScene(scene);
            WaitFor("his being told",
                    [&] { return heard.contains("TRADE_INVITE_CANCEL") || heard.contains("TRADE_EXIT"); });
            if (!crosses) EXPECT_EQ(heard["TRADE_INVITE_CANCEL"]["leave"].AsInt(), 1);
            Say("TRADE_INVITE_ACCEPT", "\"inviteGender\":0");
            Loop::Run(30);
            EXPECT_FALSE(GameInformation::Trading || UIScreenManager::Instance()->IsVisible("MyPlayerTradePanel"));
            Ways::To("Lobby");
            WaitForVillage();
        }
}

TEST(TradeOffer, TheLastKeysStayAndOthersKeysAreCountedAsTold) {
    auto record = Shared<MaterialItem>::New();
    record->materialName = "Key";
    record->materialCount = 20;
    Thing keys = Thing::Of(record);
    EXPECT_EQ(keys.Count(), 20);
    auto& bag = InventoryDataHandler::Instance().materialInventorySlot;
    bag.Add(record);
    GameInformation::PlayerStamina = 800;
    EXPECT_EQ(Offer::MaxCount(keys), 300);
    EXPECT_EQ(Offer::WhyNotTradable(keys, Offer::OnMarket), "");
    GameInformation::PlayerStamina = 500;
    EXPECT_EQ(Offer::WhyNotTradable(keys, Offer::OnMarket), "Only more than 500 keys can be registered.");
    bag.Remove(record);
}

TEST_F(TradeWindows, AFullBagIsNamedAndNobodySitsInADeadWindow) {
    for (bool isOwn : {false, true}) {
        std::string name = isOwn ? Character().name : partner->name;
        auto owner = *sandbox::Players::FindByName(servers.store, name);
        auto things = sandbox::Belongings::Of(servers.store, owner);
        things.Places(sandbox::WeaponBag) = things.Filled(sandbox::WeaponBag);
        things.Save(servers.store, owner);
        Begin();
        WaitFor("the bag", [] { return Node::FindActive("Page/Cell1") && Cell(1)->thing; });
        if (isOwn) {
            auto own = partner->Own();
            auto sword = std::ranges::find_if(own.pieces, [](auto& piece) { return !piece.place; });
            partner->Put(Offer::Weapon, sword->id);
            WaitFor("the offer", [] { return !DirectTrade::other.things.empty(); });
        } else {
            FirstFree();
            WaitToSee("TradeItemInfoPanel");
            Tap("TradeItemInfoPanel/Window/tradeButton");
            WaitFor("the offer", [] { return !DirectTrade::own.things.empty(); });
        }
        BothAreSure();
        Say("TRADE_SETREADY", "\"ready\":2");
        Say("TRADE_LASTCHECK", "\"check\":1");
        WaitFor("the end", [] { return !GameInformation::Trading; });
        if (isOwn)
            WaitToSee("DynamicYesPopUpPanel");
        else
            EXPECT_EQ(Message(), name + "'s weapon bag is full.");
        errors.clear();
        UIScreenManager::Instance()->AllBack();
        Loop::Run(30);
    }
}

TEST_F(TradeWindows, NobodyWaitsInATradeThatTheServerHasForgotten) {
    sandbox::Json told;
    told["invite"] = partner->name;
    told["target"] = Character().name;
    told["tradeId"] = 7;
    told["retCode"] = 1;
    auto& answerExit = sandbox::EventServer::Handlers().at("TRADE_EXIT").run;
    for (bool isSilent : {false, true}) {
        ScopedValue silence(answerExit, isSilent ? +[](sandbox::EventCall&) {} : answerExit);
        for (const char* event : {"TRADE_INVITE", "TRADE_INVITE_ACCEPT"})
            servers.events.FindGuest(Character().name)->Emit(event, told);
        WaitToSee("MyPlayerTradePanel");
        EventClient::Game().Close();  // the connection is lost, and back at once
        EventClient::Game().Connect();
        WaitFor("the end", [] { return !GameInformation::Trading; });
        EXPECT_EQ(Message(), "The connection to the other player is unstable. Please try again.");
        Tap("OkayButton");
        WaitFor("the connection", [&] { return servers.events.FindGuest(Character().name); });
    }
}

TEST_F(TradeWindows, WhoAnnouncesSomethingCanBeWrittenTo) {
    auto tabWidth = [] { return ChatContent::Get()->tabs[0]->node->Parent()->Size().x; };
    float before = tabWidth();
    GameInformation::otherPlayerListingName.Add(partner->name);
    GameInformation::otherPlayerListing.Add("Old armour");
    PanelEntrances::Press("OtherPlayerTradePanel");
    Tap("Row0/Chat");
    WaitToSee("inputField");
    Loop::Run(30);
    ASSERT_TRUE(Node::FindActive("inputField"));
    for (int turn = 0; turn < 2; turn++) {
        EXPECT_EQ(Node::FindActive("inputField")->Get<InputField>()->text, partner->name + "#");
        Tap("Tabs/Tab0");
        EXPECT_EQ(Node::FindActive("inputField")->Get<InputField>()->text, "");
        Tap("partnerTab");
    }
    Tap("closeChatButton");
    WaitFor("the end of the talk", [] {
        return !Node::FindActive("inputField") && !UIScreenManager::Instance()->IsVisible("TradeChatPanel");
    });
    EXPECT_EQ(tabWidth(), before) << "the chat has its own tabs only";
}

TEST_F(TradeWindows, BackLeavesTheTradeAndTheNextOneBegins) {
    for (int turn = 0; turn < 2; turn++) {
        Begin();
        if (turn)
            UIScreenManager::Instance()->GetActiveScreenList()[0]->OnBack();
        else
            Tap("Exit");
        WaitFor("the end", [&] { return partner->heard.count("TRADE_EXIT") && !GameInformation::Trading; });
        partner->heard.clear();
        EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("InventorySystemPanel"));
    }
}
