// Tests what belongs to a character, and what to its account.
#include "sandbox/social/Friends.h"

#include "sandbox/World_test.h"
#include "sandbox/social/Mails.h"

using namespace sandbox;

TEST_F(WithAnn, AnAccountsOtherCharacterHasFriendsAndLettersOfItsOwn) {
    Ask("Friends/renew_AddFriends", "addFriend", {{"friendname", "Thimble"}});
    auto friends = [&] { return Ask("Friends/renew_PlayerFriendsList", "friendList", {})["friendList"].Count(); };
    constexpr int alreadyFriends = -84, alreadyClaimed = -128;
    EXPECT_EQ(friends(), 1);                             // an invented character accepts when the list is opened
    Form late{{"getfriend", "Thimble"}, {"type", "1"}};  // cancels a request that was already accepted
    EXPECT_EQ(Ask("Friends/renew_AcceptFriends", "acceptFriend", late)["retCode"].AsInt(), alreadyFriends);
    EXPECT_EQ(friends(), 1);
    Mails::Send(world.store, Ann(), {.title = "For Ann"});
    Mails::Send(world.store, Ann(), {.title = "For any", .parcel = {{{Gems, 5}}}, .ofAccount = true});

    Character other{.name = "Anna", .number = 8, .place = 1};
    Begin(world.store, other);
    world.store.Put(other.name, NameOwner{Players::Key(account, 1)});
    Players::Save(world.store, account, other);
    account.place = 1;
    Players::Save(world.store, account);
    EXPECT_EQ(friends(), 0);
    auto own = Ask("Mail/renew_Mail_with_MartketItem", "withMarketItem", {});
    EXPECT_EQ(own["mailData"].Count(), 0);
    EXPECT_EQ(own["otherMailCheck"].AsInt(), 1);
    auto shared = Ask("Mail/account_mail_list", "account_mail_list", {})["mailData"];
    ASSERT_EQ(shared.Count(), 1);
    int gems = Players::FindByName(world.store, "Anna")->gems;
    std::string id = shared[0]["mail_ID"].AsText();
    EXPECT_EQ(Ask("Mail/account_mail_reward", "accountReward", {{"mail_id", id}})["retCode"].AsInt(), 1);
    EXPECT_EQ(Players::FindByName(world.store, "Anna")->gems, gems + 5);
    EXPECT_EQ(Ask("Mail/account_mail_reward", "accountReward", {{"mail_id", id}})["retCode"].AsInt(), alreadyClaimed);
}

namespace {
struct Welcomed {  // as mail.cpp stores it
    int letters = 0;
};
RECORD(Welcomed, letters)
}  // namespace

TEST_F(WithAnn, EachNewcomerGetsHisLettersOnceWhateverHisAccountIsCalled) {
    world.store.Put("Bo", Welcomed{1});          // so older worlds stored that an account has had its letter
    for (const char* name : {"2", "1", "Bo"}) {  // the account "2" has character 1, and the account "1" character 2
        account.uuid = SignIn(world.store, name);
        for (int i = 0; i < 2; i++) Ask("LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info", "", {});
        Character own = *Players::FindByName(world.store, name);
        EXPECT_EQ(Mails::In(world.store, own, false).size(), 2u) << name;
        EXPECT_EQ(Mails::In(world.store, own, true).size(), name == std::string("Bo") ? 0u : 1u) << name;
    }
}

TEST_F(WithAnn, PlayersAreFoundHoweverTheirNamesAreWritten) {
    auto found = [&](const char* name) {
        return Ask("Friends/renew_SearchPlayer", "searchFriend", {{"friendname", name}})["friendList"]["Player_Name"]
            .AsText();
    };
    for (const char* name : {"Thimble", "thimble", "THIMBLE"}) EXPECT_EQ(found(name), "Thimble");
    EXPECT_EQ(found("thimbl"), "");
}
