// Tests letters, from the mail button in the village until their rewards are in the bag.
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Stage.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/ServerFunction.h"
#include "game/social/mail/MailScreen.h"
#include "game/social/mail/renewMail.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/social/Mails.h"
#include "tests/Playing.h"

using namespace Hands;
using sandbox::Fault;

struct Letters : Playing {
    static Ref<MailScreen> Box() { return UIScreenManager::Instance()->Open<MailScreen>("MailPanel"); }
    void Open() {
        Tap("mailImage");
        WaitToSee("Row0");
    }
    static int Held(int kind) { return InventoryDataHandler::Instance().Things(kind).Count(); }
};

TEST_F(Letters, ANewcomersGiftLiesInTheBagAndTheLetterIsGone) {
    Play();
    WaitFor("the badge", [] { return GameInformation::ExistMail; });
    std::int64_t gold = Character().gold;
    Open();
    EXPECT_EQ(Mailbox::Of(false).mails.Count(), 2);
    Tap("Row0/Claim");
    WaitToSee("MailClaimPanel");
    Tap("MailClaimPanel/Confirm");
    WaitFor("one letter less", [] { return Mailbox::Of(false).mails.Count() == 1 && !Node::FindActive("Row1"); });
    EXPECT_GT(Character().gold, gold);
    EXPECT_EQ(GameInformation::PlayerGold(), Character().gold);
    auto armor = InventoryDataHandler::Instance().Things(ItemSlot::Armor);
    EXPECT_TRUE(
        std::ranges::any_of(armor, [](auto& thing) { return thing.Name() == "Training Shirt" && !thing.IsWorn(); }));

    Tap("Tab1");  // the account's letters; only one character can claim each of them
    WaitFor("the account's", [] { return Mailbox::Of(true).mails.Count() == 1; });
    WaitToSee("Row0");
    int gems = Character().gems;
    Tap("Row0/Claim");
    WaitToSee("NoButton");
    Tap("NoButton");
    EXPECT_EQ(Character().gems, gems);
    Tap("Row0/Claim");
    WaitToSee("YesButton");
    Tap("YesButton");
    WaitToSee("MailClaimPanel");
    EXPECT_EQ(Character().gems, gems + 10);
}

TEST_F(Letters, WhatWasReadStaysRead) {
    Play();
    Open();
    auto read = [] { return Mailbox::Of(false).mails[0]->mailState; };
    EXPECT_EQ(read(), 0);
    Tap("Row0");
    WaitToSee("OpenMailPanel");
    Tap("OpenMailPanel/CloseButton");
    Tap("MailPanel/CloseButton");
    WaitFor("the server", [this] { return servers.game.asked["Mail/renew_Character_OpenMail"] == 1; });
    Open();
    EXPECT_EQ(read(), 1);
}

TEST_F(Letters, ANoticeIsOpenedBeforeItsButtonDeletesIt) {
    Play();
    Open();
    auto says = [](const char* words) { return Node::FindActive("Row1/Claim/ClaimText")->Get<Text>()->text == words; };
    EXPECT_TRUE(says("Open"));
    Tap("Row1/Claim");
    WaitToSee("OpenMailPanel");
    Tap("OpenMailPanel/CloseButton");
    WaitFor("the other word", [&] { return says("Delete"); });
    Tap("Row1/Claim");
    EXPECT_EQ(Message(), "Delete this letter?");
    Tap("NoButton");
    EXPECT_EQ(Mailbox::Of(false).mails.Count(), 2);
    Tap("Row1/Claim");
    Tap("YesButton");
    WaitFor("one letter less", [] { return Mailbox::Of(false).mails.Count() == 1; });
}

TEST_F(Letters, WhoHasNoRoomForACostumeCanGetMore) {
    Play();
    constexpr int costume = 1103;
    sandbox::Mails::Send(servers.store, Character(), {.title = "Costumes", .parcel = {{{costume, 500}}}});
    Open();
    Tap("Row0/Claim");
    WaitToSee("DynamicYesPopUpPanel");
    EXPECT_EQ(Node::FindActive("DynamicYesPopUpPanel")->GetInChildren<Text>()->text, "Costumes bag is full.");
}

TEST_F(Letters, TheButtonRestsOnceAllAreReadAlsoWhereOneIsKept) {
    Play();
    sandbox::Mails::Send(servers.store, Character(), {.title = "Gold", .parcel = {{{sandbox::Gold, 5'000'000'000}}}});
    Wait(LobbyBadges::CheckMailAlarm());
    EXPECT_GT(GameInformation::MailCounter, 0);
    Open();
    EXPECT_EQ(Mailbox::Of(false).mails[0]->rewards[0].count, 5'000'000'000);
    auto read = [](const char* letter) {
        Tap(letter);
        WaitToSee("OpenMailPanel");
        Tap("OpenMailPanel/CloseButton");
    };
    for (const char* letter : {"Row0", "Row1", "Row2"}) read(letter);
    Tap("Tab1");
    WaitFor("the account's", [] { return Mailbox::Of(true).mails.Count() == 1 && !Node::FindActive("Row1"); });
    read("Row0");
    Tap("MailPanel/CloseButton");
    WaitFor("the server", [this] { return servers.game.asked["Mail/renew_Character_OpenMail"] == 4; });
    Wait(LobbyBadges::CheckMailAlarm());
    EXPECT_EQ(GameInformation::MailCounter, 0);
}

TEST_F(Letters, ALostAnswerOrAFullBagLosesNothing) {
    Play();
    sandbox::Character me = Character();
    sandbox::Mails::Send(servers.store, me, {.title = "Gold", .parcel = {{{sandbox::Gold, 500}}}});
    sandbox::Mails::Send(servers.store, me,
                         {.title = "Swords", .parcel = {{{sandbox::Catalogue::BestPieceFor(1, 1).id, 500}}}});
    Open();
    Tap("Row0/Claim");  // too many swords for the bag
    WaitToSee("DynamicYesPopUpPanel");
    Tap("DynamicYesPopUpPanel/CloseButton");
    EXPECT_EQ(Mailbox::Of(false).mails.Count(), 4);

    std::int64_t gold = Character().gold;
    servers.game.injectedFaults = {{"renew_Claim_Mail_Reward", Fault::CutShort}};
    Tap("Row1/Claim");
    Box()->OnOpenButtonClick(Mailbox::Of(false).mails[1]);  // a second tap before the answer
    WaitToSee("MailClaimPanel");
    EXPECT_EQ(Character().gold, gold + 500);
    Tap("MailClaimPanel/Confirm");
    WaitFor("the rest", [] { return Mailbox::Of(false).mails.Count() == 3; });

    Tap("ClaimAllButton");  // the notice and the swords stay
    WaitToSee("MailClaimScrollPanel");
    Tap("MailClaimScrollPanel/Confirm");
    EXPECT_NE(Message().find("Swords"), std::string::npos) << "it says what has found no room";
    Tap("OkayButton");
    WaitFor("two", [] { return Mailbox::Of(false).mails.Count() == 2; });
    Tap("Row0/Delete");
    EXPECT_EQ(Message(), "Delete this letter?\nEverything in it will be lost.");
    Tap("NoButton");
    Tap("Row1/Delete");
    EXPECT_EQ(Message(), "Delete this letter?");
    Tap("YesButton");
    WaitFor("one", [] { return Mailbox::Of(false).mails.Count() == 1; });
    errors.clear();
}

TEST_F(Letters, ClaimingAllNamesWhatStaysOnceAndTellsFullFromGone) {
    Play();
    for (int i = 0; i < 20; i++)
        sandbox::Mails::Send(servers.store, Character(),
                             {.title = "Swords", .parcel = {{{sandbox::Catalogue::BestPieceFor(1, 1).id, 500}}}});
    Open();
    sandbox::Mails::Send(servers.store, Character(),  // this letter comes after the list was loaded
                         {.title = "Axes", .parcel = {{{sandbox::Catalogue::BestPieceFor(1, 1).id, 500}}}});
    Tap("ClaimAllButton");
    WaitToSee("MailClaimScrollPanel");
    Tap("MailClaimScrollPanel/Confirm");
    EXPECT_EQ(Message(), "Your bag is full.\nSwords");
    Tap("OkayButton");
    for (auto& letter : sandbox::Mails::In(servers.store, Character(), false))
        sandbox::Mails::Remove(servers.store, Character(), letter);
    Tap("ClaimAllButton");
    EXPECT_EQ(Message(), "This letter no longer exists.");
}

TEST_F(Letters, ARaidPieceIsShownAsTheBagWillShowIt) {
    Play();
    auto& pieces = sandbox::Catalogue::Pieces();
    auto ofRaid = std::ranges::find_if(pieces, [](auto& kind) { return kind.raid; });
    sandbox::Mails::Send(servers.store, Character(), {.title = "Spoils", .parcel = {{{ofRaid->id}}}});
    Open();
    Tap("Row0");
    EXPECT_EQ(Node::FindActive("OpenMailPanel/Slot")->Get<ItemSlot>()->itemLevelText->text, "Raid 1");
}

static Task Delete(int letter) { co_await ServerFunction::Mail().DeleteMail(letter); }
TEST_F(Letters, WhoDeletesALetterThatIsGoneReadsSo) {
    Play();
    CoroutineHandler::Instance()->RunCoroutine(Delete(999999));
    EXPECT_EQ(Message(), "This letter no longer exists.");
}

TEST_F(Letters, OneThatIsGoneLeavesTheListOnceItIsTapped) {
    Play();
    Open();
    int left = 2;
    for (const char* tapped : {"Row0/Claim", "Row0"}) {
        Wait(Delete(Mailbox::Of(false).mails[0]->mailID));
        EXPECT_EQ(Mailbox::Of(false).mails.Count(), left) << "nobody has told the list";
        Tap(tapped);
        EXPECT_EQ(Message(), "This letter no longer exists.");
        left--;
        WaitFor("one letter less", [&] { return Mailbox::Of(false).mails.Count() == left; });
        EXPECT_FALSE(Node::FindActive("OpenMailPanel"));
        Tap("OkayButton");
    }
}

TEST_F(Letters, AnOpenOneThatIsGoneClosesOnceAButtonWasRefused) {
    Play();
    Open();
    for (const char* button : {"OpenMailPanel/ClaimRewardsButton", "OpenMailPanel/DeleteButton"}) {
        Tap("Row0");
        WaitToSee("OpenMailPanel");
        Wait(Delete(Mailbox::Of(false).mails[0]->mailID));
        Tap(button);
        if (Node::FindActive("YesButton")) Tap("YesButton");
        EXPECT_EQ(Message(), "This letter no longer exists.");
        WaitFor("the letter to close", [] { return !Node::FindActive("OpenMailPanel"); });
        Tap("OkayButton");
    }
}

TEST_F(Letters, ACostumeHasThePictureOfItsWearer) {
    GameInformation::CharacterPlayer = 1;
    for (auto [piece, name] : {std::pair{"936", "Frock"}, {"937", "Frock_F"}, {"1100", "Frock_F"}, {"1101", "Frock"}}) {
        Mail mail = Mail::Read(engine::JSONNode::Parse(
            std::string(R"({"mail_reward1_Type":12,"mail_reward1_Item":"Frock","mail_reward1_Equipment_TypeId":3,)") +
            "\"mail_reward1_Equipment_ID\":" + piece + "}"));
        ASSERT_EQ(mail.rewards.Count(), 1);
        EXPECT_EQ(mail.rewards[0].name, name);
        EXPECT_EQ(mail.rewards[0].Words(), "Frock");
    }
    GameInformation::CharacterPlayer = 0;
}

TEST_F(Letters, ARowsSecondLineTellsThatTheLetterGoesOn) {
    Mail letter{.mailDescription = "News:\n" + std::string(70, 'a')};
    EXPECT_EQ(letter.Summary(), "News:\n" + std::string(60, 'a') + "...");
}

TEST_F(Letters, WhatTheMarketWritesIsPutTogetherAnew) {
    Mail sold{.mailTitle = "Item listed has been purchased",
              .mailDescription =
                  "The item you listed for trade has been purchased. (Blessed Potion(Gold)) has been purchased for "
                  "100 Gold. Your item was purchased in Market. Purchase amount can be claimed from this "
                  "mail."};
    EXPECT_EQ(sold.Text(), sold.mailDescription);
    Mail bought{.mailTitle = "Item Purchase",
                .mailDescription = "You have purchased (Iron Sword+4) for 100 Gold successfully.",
                .rewards = {{.kind = ItemSlot::Weapon, .name = "Iron Sword"}}};
    EXPECT_EQ(bought.Text(), bought.mailDescription + " Item purchased can be claimed from this mail.");
    Mail brief{.mailTitle = bought.mailTitle,
               .mailDescription = "Bought for 100 Gold successfully.",
               .rewards = {{.kind = ItemSlot::Weapon, .name = "Iron Sword"}}};
    EXPECT_TRUE(brief.Text().starts_with("You have purchased (Iron Sword) for 100 Gold successfully."));
    Mail otherWords{.mailTitle = sold.mailTitle, .mailDescription = "Sold. (Wood) went for 100 Gold. "};
    EXPECT_NE(otherWords.Text().find("(Wood) has been purchased for 100 Gold."), std::string::npos);
    Mail dear{.mailTitle = sold.mailTitle, .mailDescription = sold.mailDescription};
    dear.mailDescription.replace(dear.mailDescription.find("100 Gold"), 3, "4000000000");
    EXPECT_NE(dear.Text().find("for 4,000,000,000 Gold."), std::string::npos) << dear.Text();
    Mail some{.mailTitle = sold.mailTitle, .mailDescription = sold.mailDescription};
    some.mailDescription.replace(some.mailDescription.find("Blessed Potion(Gold)"), 20, "Wood(2)");
    Localization::SetDictionary({{"Iron Sword", "Eisenschwert"}, {"Wood", "Holz"}});
    EXPECT_NE(bought.Text().find("(Eisenschwert+4)"), std::string::npos);
    EXPECT_NE(some.Text().find("(Holz(2))"), std::string::npos);
    Localization::SetDictionary({});
    DateTime now = DateTime::Now();
    struct {
        double hours;
        const char* told;
    } cases[] = {{30.5, " 1 Days 6 Hours"}, {.7, " 1 Hours"}, {72.1, " 3 Days"}, {-5, " 1 Hours"}};
    for (auto& one : cases) {
        Mail mail{.mailType = 2, .mailEndDates = now.AddSeconds(one.hours * 3600).ToString()};
        EXPECT_TRUE(mail.TimeLeft().ends_with(one.told)) << mail.TimeLeft();
    }
}
