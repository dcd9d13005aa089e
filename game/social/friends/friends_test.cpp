// Friends, opened with the village's button.
#include "sandbox/social/Friends.h"

#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Party.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/Ways.h"
#include "game/social/friends/FriendListScreen.h"
#include "game/social/friends/older/FriendList.h"
#include "game/social/friends/older/FriendsSlot.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/World_test.h"
#include "sandbox/flow/Villagers.h"
#include "tests/Playing.h"
#include "tests/TradePartner.h"

using namespace Hands;

constexpr const char *friendsTab = "FriendListPanel/Tab0", *recommendedTab = "FriendListPanel/Tab1",
                     *requestsTab = "FriendListPanel/Tab2", *sentTab = "FriendListPanel/Tab3",
                     *blockedTab = "FriendListPanel/Tab4", *searchTab = "FriendListPanel/Tab5";
// What the buttons of a row do depends on the tab.
constexpr const char *requestButton = "Row0/First", *acceptButton = "Row0/First", *unblockButton = "Row0/First",
                     *removeButton = "Row0/Second";

static Task Request(Friend who) { co_await ServerFunction::Friend().AddFriends(std::move(who)); }

struct Friendship : Playing {
    static List<Friend>& Of(int kind) { return FriendData::Of(kind); }
    void Open() {
        Tap("showHUDToggle");
        Tap("Friends");
        WaitToSee("FriendListPanel");
    }
};

struct NewsOfFriends : Friendship {  // only the local servers tell at once what friends do
    NewsOfFriends() { sandbox::Protocol::isStrict = false; }
};

TEST_F(Friendship, AVillagerIsAFriendByTheNextLook) {
    Play();
    Open();
    WaitToSee("emptyText");
    Tap(recommendedTab);
    WaitToSee("Row0");
    std::string name = Of(FriendData::RECOMMEND)[0].name;
    Tap(requestButton);
    WaitFor("somebody else there", [&] {
        auto& others = Of(FriendData::RECOMMEND);
        return !others.empty() && others[0].name != name;
    });
    Tap(friendsTab);
    WaitToSee("Row0");
    EXPECT_EQ(Of(FriendData::FRIEND)[0].name, name);
    EXPECT_FALSE(Of(FriendData::FRIEND)[0].IsOnline());
    Tap(removeButton);
    Tap("YesButton");
    WaitToSee("emptyText");

    Tap(searchTab);
    WaitToSee("searchField");
    Tap("searchField");
    Input::Type(name);
    Tap("Search");
    WaitToSee("Row0");
    EXPECT_EQ(Of(FriendData::SEARCH)[0].name, name);
    Tap("Row0/ViewInfo");
    WaitToSee("EquipmentPanel");
}

TEST_F(NewsOfFriends, AnOpenListShowsAtOnceWhatTheOtherOneDoes) {
    PlayAs("rich");
    TradePartner second(servers);
    bool heard = false;
    second.link.On("FRIENDS_CHANGED", [&](const JSONNode&) { heard = true; });
    WaitFor("the other one", [&] { return servers.events.FindGuest(second.name); });
    Open();
    Tap(searchTab);
    WaitToSee("searchField");
    Tap("searchField");
    Input::Type(second.name);
    Tap("Search");
    WaitToSee("Row0");
    CoroutineHandler::Instance()->RunCoroutine(Request(Of(FriendData::SEARCH)[0]));
    WaitFor("the word", [&] { return heard; });
    Tap(sentTab);
    WaitToSee("Row0");
    sandbox::Friends::Forget(servers, *sandbox::Players::FindByName(servers.store, second.name));
    WaitToSee("emptyText");
}

TEST_F(NewsOfFriends, WhoIsAskedReadsSoAndWhoHasAskedHearsOfTheYes) {
    PlayAs("rich");
    TradePartner second(servers);
    std::string uuid = sandbox::SignIn(servers.store, second.name);
    auto does = [&](const std::string& script, const char* field, const char* type = "0") {
        servers.game.Answer({"POST",
                             "Friends/renew_" + script,
                             {{"uuid", uuid}, {field, GameInformation::FinalUsername}, {"type", type}}});
    };
    auto reads = [&](const std::string& words) {
        WaitFor(words, [&] {
            auto strip = Node::FindActive("topNotificationPanel/message");
            return strip && strip->Get<Text>()->text == words;
        });
    };
    Wait(Request({.name = second.name}));
    does("AcceptFriends", "getfriend");
    reads("You and " + second.name + " are now friends!");
    auto channel = [&](const char* location) {
        auto his = *sandbox::Players::FindByName(servers.store, second.name);
        his.location = location;
        servers.store.Put(sandbox::Players::AccountIdOf(servers.store, his) + "/" + std::to_string(his.place), his);
        Wait([]() -> Task { co_await ServerFunction::Friend().PlayerFriendsList(); }());
        return std::ranges::find(Of(FriendData::FRIEND), second.name, &Friend::name)->channel;
    };
    EXPECT_EQ(channel("Lobby 0:Channel3"), "3");
    EXPECT_EQ(channel("Lobby All:CooperationChannel1"), "0") << "nobody would find him in the village";
    Open();
    auto waiting = [] { return Node::FindActive("FriendListPanel/Tab2/Text")->Get<Text>()->text; };
    WaitFor("how many wait", [&] { return waiting() == "Requests (3)"; });
    does("DeclineFriend", "getfriend");
    does("AddFriends", "friendname");
    reads(second.name + " would like to be your friend.");
    WaitFor("one more", [&] { return waiting() == "Requests (4)"; });
    Wait(Request({.name = second.name}));  // instead of accepting his request
    reads("You and " + second.name + " are now friends!");
}

TEST_F(Friendship, WhoAskedMeanwhileIsToldOnceInTheVillage) {
    PlayAs("rich");
    auto reads = [] {
        auto strip = Node::FindActive("topNotificationPanel/message");
        return strip && strip->Get<Text>()->text.ends_with(" would like to be your friend.");
    };
    WaitFor("one of those who wait", reads);
    double told = Time::RealSecondsSinceStart();
    Tap("showHUDToggle");
    Tap("Friends");
    WaitFor("its end", [&] { return !reads(); });
    EXPECT_LT(Time::RealSecondsSinceStart() - told, 4) << "it would cover the panel";
    Ways::To("Lobby");
    WaitForScene("LoadingScreen");
    WaitForScene("Lobby");
    EXPECT_FALSE(Loop::RunUntil(reads, 5));
}

TEST_F(Friendship, WhoAcceptsARequestThatWasTakenBackReadsSo) {
    Play();
    Open();
    Tap(requestsTab);
    WaitToSee("emptyText");
    Of(FriendData::REQUEST) = {{.name = "Thimble"}};  // as an outdated list shows it
    UIScreenManager::Redraw();
    Tap(acceptButton);
    EXPECT_EQ(Message(), "This request no longer exists.");
}

TEST_F(Friendship, WhoIsDeletedMeanwhileDoesNotExist) {
    Play();
    Open();
    Tap(recommendedTab);
    WaitToSee("Row0");
    Of(FriendData::RECOMMEND) = {{.name = "Nobody"}};  // as an outdated list shows it
    UIScreenManager::Redraw();
    Tap(requestButton);
    EXPECT_EQ(Message(), "Player not found.");
    Tap("OkayButton");
    Tap(friendsTab);
    WaitToSee("emptyText");
    Of(FriendData::FRIEND) = {{.name = "Nobody"}};
    UIScreenManager::Redraw();
    Tap(removeButton);
    Tap("YesButton");
    EXPECT_EQ(Message(), "Player not found.");
}

TEST_F(Friendship, OnlyWhoIsInTheVillageHasAChannel) {
    Play();
    Open();
    WaitToSee("emptyText");
    struct {
        const char *online, *channel, *state, *where;
    } constexpr cases[] = {
        {"Online", "3", "(Online)", "Channel 3"}, {"Online", "0", "(Online)", ""}, {"Offline", "0", "(Offline)", ""}};
    for (auto& one : cases) {
        Of(FriendData::FRIEND) = {{.name = "Bramble", .online = one.online, .channel = one.channel}};
        UIScreenManager::Redraw();
        Loop::Run(5);
        auto says = [](const char* name) { return Node::FindActive("Row0")->FindInTree(name)->Get<Text>()->text; };
        EXPECT_EQ(says("Online"), one.state);
        EXPECT_EQ(says("Channel"), one.where) << one.online;
    }
}

TEST_F(Friendship, WhoIsBlockedStaysSoUntilUnblocked) {
    Play();
    ServerFunction::Friend();
    Open();
    Tap(recommendedTab);
    WaitToSee("Row0");
    std::string who = Of(FriendData::RECOMMEND)[0].name;
    auto block = [](std::string name) -> Task { co_await ServerFunction::Friend().FriendBlockPlayer(name); };
    Wait(block(who));
    EXPECT_EQ(ChatBlockList.Count(), 1);
    Friend asked = Of(FriendData::RECOMMEND)[1];
    Wait([](Friend who) -> Task { co_await ServerFunction::Friend().AddFriends(who); }(asked));

    LeavePlay::Go(LeavePlay::To::Characters);
    WaitToSee("StartButton");
    EXPECT_TRUE(Of(FriendData::RECOMMEND).empty());
    Tap("StartButton");
    WaitForVillage();
    Open();
    WaitToSee("Row0");
    EXPECT_EQ(Of(FriendData::FRIEND)[0].name, asked.name);
    Tap(blockedTab);
    WaitToSee(unblockButton);
    Tap(unblockButton);
    WaitToSee("emptyText");
    EXPECT_TRUE(ChatBlockList.empty());
    Wait(block(who));
    EXPECT_EQ(ChatBlockList.Count(), 1);
    Wait(Request({.name = who}));
    EXPECT_TRUE(ChatBlockList.empty()) << "who would be his friend hears him";

    Wait(block(who));
    for (auto& villager : sandbox::Villagers::All(servers.store))
        if (villager.name != who) Wait(Request({.name = villager.name}));
    Wait(Request({.name = who}));
    EXPECT_EQ(ChatBlockList.Count(), 1) << "one asks too many already";
    servers.store.Remove<sandbox::NameOwner>(who);
    Tap("OkayButton");
    Tap(blockedTab);
    Tap(unblockButton);
    WaitFor("him to be heard, though he has been deleted", [] { return ChatBlockList.empty(); });
}

// The rows of an older list ask scripts that answer with a bare code, such as "p10+".
TEST_F(Friendship, ARowOfTheOlderListGoesOnceItsScriptAgrees) {
    Play();
    Ref<Node> row = Node::Create("Slot", UIScreenManager::Instance()->node);
    auto slot = row->Add<FriendsSlot>();
    slot->playerNameText = Node::Create("Name", row)->Add<Text>();
    slot->playerLevelText = Node::Create("Level", row)->Add<Text>();
    slot->playerNameText->text = "Thimble";
    slot->playerLevelText->text = "LV 12";
    auto answers = [&](const char* word) {
        servers.game.injectedFaults = {{"Friends/AcceptFriends", sandbox::Fault::None, 200, word}};
        slot->OnAcceptClick();
    };
    answers("p10+");
    EXPECT_EQ(Message(), "max request friends");
    Tap("OkayButton");
    EXPECT_TRUE(row->IsActiveIgnoringParents());
    answers("0");
    WaitFor("its end", [&] { return !row->IsActiveIgnoringParents(); });
}

TEST_F(Friendship, AnOlderScriptNamesTheFriends) {
    PlayAs("rich");
    Wait(FriendList::InitializeFriendsData());
    ASSERT_EQ(GameInformation::friendPlayersList.Count(), 8);  // two of them have just accepted a request
    EXPECT_EQ(GameInformation::friendPlayersList[0], "Thimble");
}
