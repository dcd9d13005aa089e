#include <enet/enet.h>
#include <gtest/gtest.h>

#include <atomic>
#include <random>
#include <thread>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/net/rooms/Message.h"
#include "engine/net/rooms/NetworkTransform.h"
#include "sandbox/rooms/RoomServer.h"
#include "sandbox/rooms/SlowLine_test.h"

using namespace engine;
using namespace sandbox;

namespace {

struct Puppet : Component, NetworkedComponent {
    std::string log;
    float x = 0;
    void OnInstantiated(NetworkView& made) override {
        view = &made;
        log += "made(" + Convert<std::string>(made.data.at(0)) + ") ";
    }
    Values state{0.f, std::string("run"), 1};
    int count = 0;
    void WriteStream(Values& values) override {
        values = state;
        values[0] = x;
    }
    void ReadStream(StreamReader& reader) override {
        x = reader.Next<float>();
        state[1] = reader.Next<std::string>();
        count = reader.Next<int>();
    }
    void Hit(int damage) { log += "hit" + std::to_string(damage) + " "; }
    void Hit(int damage, std::string by) { log += by + " "; }
    void Secret() { log += "secret "; }
    void Dress(std::string hat) { log += hat + "(by " + std::to_string(view->client->ActorOfRunningCall()) + ") "; }
    Ref<NetworkView> view;
};
FIELDS(Puppet, Component)
CALLS(Puppet, Secret)
PEER_CALLS(Puppet, (Hit, int), (Hit, int, std::string))
OWNER_CALLS(Puppet, Dress)

struct Diary : RoomEventReceiver {
    std::string log;
    void OnJoinedRoom() override { log += "joined "; }
    void OnLeftRoom() override { log += "left "; }
    void OnLobbyJoined() override { log += "lobby "; }
    void OnJoinFailed(int, const std::string& message) override { log += "failed:" + message + " "; }
    void OnPlayerLeft(const RoomPlayer& player) override { log += player.name + " went "; }
    void OnMasterChanged(const RoomPlayer& player) override { log += player.name + " leads "; }
    void OnDisconnected() override { log += "lost "; }
    void OnConnectFailed() override { log += "unreachable "; }
};

}  // namespace

struct RoomsTest : testing::Test {
    RoomServerCore core;
    RoomClient a, b;
    Diary diaryA, diaryB;
    void SetUp() override {
        for (auto* client : {&a, &b}) {
            client->SetTransportMaker(LocalTransportMaker(core));
            client->make = MakeNetworkNode<Puppet>;
            client->SetLocalName(client == &a ? "Ann" : "Bo");
        }
        a.AddReceiver(&diaryA);
        b.AddReceiver(&diaryB);
        a.Connect("0.1");
        b.Connect("0.1");
        Poll();
    }
    void TearDown() override { Loop::Reset(); }
    void Poll(int times = 3) {
        while (times-- > 0) {
            a.Poll();
            b.Poll();
            Loop::Step();
        }
    }
    static Puppet& PuppetIn(RoomClient& client, int id) { return *client.FindView(id)->node->Get<Puppet>(); }
};

TEST_F(RoomsTest, LateComersSeeWhatThereIsInOrder) {
    EXPECT_TRUE(a.JoinOrCreate("1:Channel1", {.limit = 2, .props = {{"map", 3}}, .lobbyProps = {"map"}}));
    Poll();
    Ref<Node> hero = a.Instantiate("Hero", {1, 2}, {}, {std::string("Ann")});
    int id = hero->Get<NetworkView>()->id;
    a.Call(hero->Get<NetworkView>(), "Hit", RoomTarget::AllBuffered, {5.f});
    a.Call(hero->Get<NetworkView>(), "Hit", RoomTarget::All, {6});
    EXPECT_EQ((*b.RoomList())[0].props[0].second, Value(3));
    b.Join("1:Channel1");
    Poll();
    EXPECT_EQ(PuppetIn(a, id).log, "made(Ann) hit5 hit6 ");
    EXPECT_EQ(PuppetIn(b, id).log, "made(Ann) hit5 ");
    EXPECT_FALSE(b.FindView(id)->IsMine());
    EXPECT_EQ(b.FindView(id)->node->Position(), Vec3(1, 2));
    PuppetIn(a, id).x = 7;
    Poll(20);
    EXPECT_EQ(PuppetIn(b, id).x, 7);
    b.Call(b.FindView(id), "Secret", RoomTarget::All);  // not among the PEER_CALLS
    b.Destroy(b.FindView(id)->node);                    // not b's own object
    Poll();
    EXPECT_EQ(PuppetIn(a, id).log, "made(Ann) hit5 hit6 ");
    a.Destroy(hero);
    Poll();
    EXPECT_FALSE(b.FindView(id));
}

TEST_F(RoomsTest, TheRoomGoesOnWhenItsMasterLeaves) {
    a.JoinOrCreate("party", {});
    b.JoinOrCreate("party", {});
    Poll();
    EXPECT_TRUE(a.IsMaster());
    int monster = a.InstantiateRoomObject("Orc", {}, {}, {std::string("wild")})->Get<NetworkView>()->id;
    int hero = a.Instantiate("Hero", {}, {}, {std::string("Ann")})->Get<NetworkView>()->id;
    EXPECT_FALSE(b.InstantiateRoomObject("Orc", {}, {}, {std::string("x")}));
    Poll();
    EXPECT_TRUE(b.FindView(hero));
    a.Disconnect();
    Poll();
    EXPECT_EQ(diaryA.log, "lobby joined lost ");
    EXPECT_EQ(diaryB.log, "lobby joined Ann went Bo leads ");
    EXPECT_TRUE(b.FindView(monster)->IsMine());
    EXPECT_FALSE(b.FindView(hero));
}

TEST_F(RoomsTest, WhoEndsTheGameLeavesTheRoom) {
    auto& game = RoomClient::Game();
    game.SetTransportMaker(LocalTransportMaker(core));
    game.SetLocalName("Cy");
    game.Connect("0.1");
    a.JoinOrCreate("village", {});
    Poll();
    game.Join("village");
    Poll();
    ASSERT_EQ(a.Players().size(), 2u);
    Loop::Quit();
    Poll();
    EXPECT_EQ(diaryA.log, "lobby joined Cy went ");
    game.SetTransportMaker(MakeUdpTransport);
}

TEST_F(RoomsTest, TheLastWordsOfWhoEndsTheGameAreHeard) {
    RoomServer server;
    auto& game = RoomClient::Game();
    game.make = MakeNetworkNode<Puppet>;
    for (auto* client : {&a, &game}) {
        client->Disconnect();
        client->SetTransportMaker(MakeUdpTransport);
        client->SetServer(server.Address());
    }
    auto run = [&](auto&& until) {
        EXPECT_TRUE(Loop::WaitForNetworkAnswer(until, [&] {
            server.Poll();
            Poll(1);
            usleep(300);
        }));
    };
    Poll();
    for (auto* client : {&a, &game}) {
        client->Connect("0.1");
        run([&] { return client->RoomList(); });
        client->JoinOrCreate("village", {});
        run([&] { return client->GetRoom() != nullptr; });
    }
    int id = a.Instantiate("Hero", {}, {}, {std::string("Ann")})->Get<NetworkView>()->id;
    run([&] { return bool(game.FindView(id)); });
    std::atomic<bool> isOver = false;
    std::thread service([&] {
        for (usleep(50000); !isOver; usleep(300)) server.Poll();  // starts late, so that several messages wait
    });
    game.Call(game.FindView(id), "Hit", RoomTarget::Others, {1});
    Loop::Quit();
    Loop::Step();
    isOver = true;
    service.join();
    run([&] { return a.Players().size() == 1; });
    EXPECT_EQ(PuppetIn(a, id).log, "made(Ann) hit1 ");
}

TEST_F(RoomsTest, TheLeadPassesOnWhenTheMasterFallsSilent) {
    core.clock = Time::RealSecondsSinceStart;
    a.JoinOrCreate("party", {});
    b.JoinOrCreate("party", {});
    Poll();
    int orc = a.InstantiateRoomObject("Orc", {}, {}, {std::string("wild")})->Get<NetworkView>()->id;
    auto wait = [&](double seconds, bool both) {
        for (double end = Time::RealSecondsSinceStart() + seconds; Time::RealSecondsSinceStart() < end; Loop::Step()) {
            b.Poll();
            if (both) a.Poll();
        }
    };
    wait(20, true);
    EXPECT_TRUE(a.IsMaster()) << "nothing to say is no silence";
    EXPECT_LT(a.RoundTripSeconds(), .1);
    wait(1.4, false);
    EXPECT_TRUE(a.IsMaster());
    while (a.IsMaster()) wait(.02, false);
    EXPECT_FALSE(b.IsMaster() || a.FindView(orc)->IsMine()) << "never two at once";
    wait(.6, false);
    EXPECT_TRUE(b.IsMaster() && b.FindView(orc)->IsMine());
    Poll();
    EXPECT_EQ(diaryA.log, "lobby joined Bo leads ") << "back again it follows";
    EXPECT_EQ(a.Players().size(), 2u);
    wait(9.8, false);
    EXPECT_EQ(b.Players().size(), 2u);
    wait(.4, false);
    EXPECT_EQ(diaryB.log, "lobby joined Bo leads Ann went ");
    Poll();
    EXPECT_EQ(diaryA.log, "lobby joined Bo leads lost ");
}

TEST_F(RoomsTest, WhatTheMasterDoesInAShortGapCountsAfterwards) {
    core.clock = Time::RealSecondsSinceStart;
    a.JoinOrCreate("raid", {});
    b.JoinOrCreate("raid", {});
    Poll();
    int orc = a.InstantiateRoomObject("Orc", {}, {}, {std::string("wild")})->Get<NetworkView>()->id;
    while (a.IsMaster()) Loop::Step();
    a.Call(a.FindView(orc), "Hit", RoomTarget::Master, {1});
    Poll();
    EXPECT_TRUE(a.IsMaster());
    EXPECT_EQ(PuppetIn(a, orc).log, "made(wild) hit1 ");
    b.Leave();
    Poll();
    for (double end = Time::RealSecondsSinceStart() + 5; Time::RealSecondsSinceStart() < end;) Loop::Step();
    EXPECT_TRUE(a.IsMaster()) << "alone he goes on";
}

// A call that the silent master may have missed is sent to the next one.
TEST_F(RoomsTest, WhatASilentMasterWasToldTheNextOneHears) {
    double now = 0;
    core.clock = [&] { return now; };
    a.JoinOrCreate("party", {});
    b.JoinOrCreate("party", {});
    Poll();
    int orc = a.InstantiateRoomObject("Orc", {}, {}, {std::string("wild")})->Get<NetworkView>()->id;
    Poll();
    auto hit = [&](int number) { b.Call(b.FindView(orc), "Hit", RoomTarget::Master, {number}); };
    hit(1);
    Poll(40);  // the service hears from the master again
    hit(2);
    now += roomwire::masterReplacedAfterSilentSeconds + .1;
    b.SetLocalProps({{"alive", true}});
    for (int i = 0; i < 3; i++) b.Poll();
    EXPECT_EQ(PuppetIn(b, orc).log, "made(wild) hit2 ");
    EXPECT_TRUE(b.IsMaster());
}

TEST_F(RoomsTest, AStandingRoomIsChangedByItsMasterAndClosedByNobody) {
    std::string told, begun;
    core.AddStandingRoom("Raid", [] { return RoomOptions{.props = {{"Health", 100}}}; });
    core.onStandingRoomChanged = [&](auto& room) {
        told += room + std::to_string(GetPropAs<int>(core.Look(room)->props, "Health")) + " ";
    };
    core.onStandingRoomBegun = [&](auto& room, Props& props) {
        begun += room;
        MergeProps(props, {{"Boss", 7}});
    };
    a.Join("Raid");
    Poll();
    b.Join("Raid");
    Poll();
    EXPECT_EQ(begun, "Raid");
    EXPECT_EQ(core.PlayersIn("Raid"), (std::vector<std::string>{"Ann", "Bo"}));
    b.SetRoomProps({{"Health", 0}, {"Mine", 1}});
    b.SetRoomOpen(false);
    Poll();
    for (auto* client : {&a, &b}) {
        EXPECT_EQ(GetPropAs<int>(client->GetRoom()->props, "Health"), 100);
        EXPECT_EQ(GetPropAs<int>(client->GetRoom()->props, "Boss"), 7);
        EXPECT_FALSE(FindProp(client->GetRoom()->props, "Mine"));
        EXPECT_TRUE(client->GetRoom()->open);
    }
    a.SetRoomProps({{"Health", 40}});
    Poll();
    EXPECT_EQ(GetPropAs<int>(b.GetRoom()->props, "Health"), 40) << "who was refused hears of it like before";
    EXPECT_EQ(told, "Raid40 ");
}

TEST_F(RoomsTest, WhoeverComesFirstKeepsNobodyOutOfTheVillage) {
    core.leadsParty = [](auto&, auto&) { return false; };
    a.Create("village", {.visible = false, .open = false, .limit = 1});
    Poll();
    a.SetRoomOpen(false);
    a.SetRoomVisible(false);
    int hero = a.Instantiate("Hero", {}, {}, {std::string("Ann")})->Get<NetworkView>()->id;
    Poll();
    ASSERT_EQ(b.RoomList()->size(), 1u);
    b.JoinOrCreate("village", {.limit = 40});
    Poll();
    ASSERT_TRUE(b.FindView(hero));
    a.DestroyAllObjects();
    Poll();
    EXPECT_TRUE(b.FindView(hero)) << "nobody's character goes";
    a.SetRoomProps({{"long", std::string(60'000, 'x')}});
    Poll();
    a.SetRoomProps({{"longer", std::string(60'000, 'x')}});
    Poll();
    EXPECT_EQ(diaryB.log, "lobby joined Ann went Bo leads ");
}

TEST_F(RoomsTest, OnlyWhoHaveMetFightTheirMatchAlsoAfterARestart) {
    RoomClient stranger;
    stranger.SetTransportMaker(LocalTransportMaker(core));
    stranger.SetLocalName("Cy");
    stranger.Connect("0.1");
    auto poll = [&] {
        stranger.Poll();
        Poll();
        stranger.Poll();
    };
    poll();
    a.Create("", {});
    poll();
    const std::string met = a.GetRoom()->name, match = met + "_5", older = "room-1_5";
    b.Join(met);
    poll();
    for (auto& name : {match, older}) {  // the players of the older one have met before the service was restarted
        for (auto* one : {&a, &b}) one->Leave();
        poll();
        for (auto* one : {&a, &stranger, &b}) {
            one->JoinOrCreate(name, {});
            poll();
        }
        EXPECT_EQ(core.PlayersIn(name).size(), name == match ? 2u : 3u) << name;
    }
}

TEST_F(RoomsTest, NobodyBearsTheNameOfAnother) {
    core.mayUseName = [](auto& proof, auto& name) { return name != "Ann" || proof == "secret"; };
    a.JoinOrCreate("room", {});
    b.JoinOrCreate("room", {});
    Poll();
    int lines = 0;
    auto watcher = SetLogWatcher([&](bool, std::string_view) {
        lines++;
        return false;
    });
    for (int i = 0; i < 3; i++) {
        b.SetLocalName("Ann");
        Poll();
    }
    SetLogWatcher(watcher);
    EXPECT_EQ(lines, 1) << "nobody can fill the log";
    EXPECT_EQ(a.Others()[0].name, "");
    b.SetLocalName("Ann", "secret");
    Poll();
    EXPECT_EQ(a.Others()[0].name, "Ann");
}

TEST_F(RoomsTest, OnlyTheOwnerMayCallWhatIsTheOwners) {
    a.JoinOrCreate("room", {});
    b.JoinOrCreate("room", {});
    Poll();
    int hero = b.Instantiate("Hero", {}, {}, {std::string("Bo")})->Get<NetworkView>()->id;
    int orc = a.InstantiateRoomObject("Orc", {}, {}, {std::string("wild")})->Get<NetworkView>()->id;
    Poll();
    for (auto* client : {&a, &b})
        for (int view : {hero, orc})
            client->Call(client->FindView(view), "Dress", RoomTarget::AllBuffered,
                         {std::string(client == &a ? "crown" : "cap")});
    Poll();
    RoomClient late;
    late.SetTransportMaker(LocalTransportMaker(core));
    late.make = a.make;
    late.Connect("0.1");
    late.Poll();
    late.Join("room");
    late.Poll();
    for (auto* client : {&a, &b, &late}) {
        EXPECT_EQ(PuppetIn(*client, hero).log, "made(Bo) cap(by 2) ");
        EXPECT_EQ(PuppetIn(*client, orc).log, "made(wild) crown(by 1) ");
        EXPECT_EQ(client->ActorOfRunningCall(), 0);
    }
}

TEST_F(RoomsTest, NumbersThatAreNoneGoNowhere) {
    a.JoinOrCreate("room", {});
    b.JoinOrCreate("room", {});
    Poll();
    int id = a.Instantiate("Hero", {}, {}, {std::string("Ann")})->Get<NetworkView>()->id;
    Poll(20);
    constexpr float none = std::numeric_limits<float>::quiet_NaN();
    int errors = 0;
    auto before = SetLogWatcher([&](bool isError, std::string_view) {
        errors += isError;
        return isError;
    });
    PuppetIn(a, id).x = none;
    Poll(30);
    EXPECT_EQ(errors, 1);
    PuppetIn(a, id).x = 8;
    Poll(20);
    EXPECT_EQ(PuppetIn(b, id).x, 8) << "it goes on";
    EXPECT_THROW(a.Call(a.FindView(id), "Hit", RoomTarget::Others, {none}), Failure);
    EXPECT_THROW(a.Instantiate("Hero", {0, none}, {}, {}), Failure);

    // A game that doesn't check its own values: its states are ignored, and a call gets it disconnected.
    roomwire::Writer state, call;
    state.Byte(std::uint8_t(roomwire::To::StreamBase));
    state.Int(id);
    state.Byte(99);
    state.Byte(1);
    state.Int(1);
    call.Byte(std::uint8_t(roomwire::To::Call));
    call.Int(id);
    call.Text("Hit");
    call.Byte(1);
    call.Int(0);
    call.Int(1);
    for (auto* message : {&state, &call}) {
        message->Byte(std::uint8_t(Value(none).index()));
        message->bytes.append(reinterpret_cast<const char*>(&none), 4);
    }
    for (int i = 0; i < 3; i++) {
        core.Receive(1, state.bytes);
        Poll(1);
    }
    EXPECT_EQ(errors, 2);
    EXPECT_EQ(PuppetIn(b, id).x, 8);
    core.Receive(1, call.bytes);
    Poll();
    SetLogWatcher(before);
    EXPECT_EQ(diaryB.log, "lobby joined Ann went Bo leads ");
}

TEST_F(RoomsTest, StatesGoOnWhenTheClockBeginsAnew) {
    double since = 0;
    Loop::SetClock([&] { return since; });
    a.JoinOrCreate("room", {});
    b.JoinOrCreate("room", {});
    since = 900;
    Poll();
    int id = a.Instantiate("Hero", {}, {}, {std::string("Ann")})->Get<NetworkView>()->id;
    Poll();
    since = 1;
    Poll();
    since = 1.2;
    PuppetIn(a, id).x = 6;
    Poll();
    EXPECT_EQ(PuppetIn(b, id).x, 6);
    EXPECT_TRUE(a.IsMaster());
    Loop::SetClock({});
}

TEST_F(RoomsTest, AFullRoomTakesBackWhomItStillWaitsFor) {
    a.Create("raid", {.limit = 1});
    Poll();
    // Ann's connection was lost, and this is her next one
    b.SetLocalName("Ann");
    b.Join("raid");
    Poll();
    EXPECT_TRUE(b.GetRoom());
}

TEST_F(RoomsTest, RefusalsSayWhy) {
    a.Create("small", {.limit = 1});
    Poll();
    b.Join("small");
    Poll();
    b.Join("nowhere");
    Poll();
    EXPECT_EQ(diaryB.log, "lobby failed:Game full failed:Game does not exist ");
    b.Create("small", {});
    Poll();
    EXPECT_EQ(b.GetState(), RoomClient::State::Lobby);
    a.Leave();
    EXPECT_FALSE(a.Join("x"));
    Poll();
    EXPECT_EQ(diaryA.log, "lobby joined left lobby ");
    Poll();
    EXPECT_EQ(b.RoomList()->size(), 0u);  // empty rooms vanish
}

TEST_F(RoomsTest, HeldMessagesWaitAndCopiesOutliveASceneChange) {
    a.JoinOrCreate("stage", {});
    b.JoinOrCreate("stage", {});
    Poll();
    int hero = a.Instantiate("Hero", {}, {}, {std::string("Ann")})->Get<NetworkView>()->id;
    a.Call(a.FindView(hero), "Hit", RoomTarget::OthersBuffered, {1});
    Poll();
    a.FindView(hero)->node->KeepAcrossScenes();
    b.HoldMessages(true);
    a.Call(a.FindView(hero), "Hit", RoomTarget::Others, {2, std::string("later")});
    Scenes::Load("Forest");
    Poll();
    EXPECT_FALSE(b.FindView(hero));  // the copy was destroyed with its scene
    b.HoldMessages(false);
    ASSERT_TRUE(b.FindView(hero));
    EXPECT_EQ(PuppetIn(b, hero).log, "made(Ann) hit1 later ");

    // Changes that come while b has no copy of the object count when the copy is made again.
    int orc = a.InstantiateRoomObject("Orc", {}, {}, {std::string("wild")})->Get<NetworkView>()->id;
    a.Call(a.FindView(orc), "Hit", RoomTarget::OthersBuffered, {3});
    a.Call(a.FindView(orc), "Hit", RoomTarget::OthersBuffered, {4, std::string("named")});
    a.FindView(orc)->node->KeepAcrossScenes();
    Poll();
    b.HoldMessages(true);
    Scenes::Load("Cave");
    Poll();
    a.RemoveBufferedCalls(hero);
    a.Disconnect();  // removes the hero; the room's orc stays, with the calls on it
    Poll();
    b.HoldMessages(false);
    EXPECT_FALSE(b.FindView(hero));
    ASSERT_TRUE(b.FindView(orc));
    EXPECT_EQ(PuppetIn(b, orc).log, "made(wild) hit3 named ");
    EXPECT_TRUE(b.FindView(orc)->IsMine());
}

TEST_F(RoomsTest, WhatIsDestroyedBetweenTwoScenesDoesNotComeBack) {
    a.JoinOrCreate("stage", {});
    b.JoinOrCreate("stage", {});
    Poll();
    Ref<Node> hero = a.Instantiate("Hero", {}, {}, {std::string("Ann")});
    hero->KeepAcrossScenes();
    a.Call(hero->Get<NetworkView>(), "Hit", RoomTarget::OthersBuffered, {1});
    Poll();
    b.HoldMessages(true);
    Scenes::Load("Forest");
    Loop::Step();
    a.DestroyAllObjects();
    Poll();
    bool came = false;
    b.onInstantiated = [&](NetworkView&, const std::string&) { came = true; };
    b.HoldMessages(false);
    EXPECT_FALSE(came);
}

TEST_F(RoomsTest, StatesArriveWholeAlsoForLateComers) {
    a.JoinOrCreate("room", {});
    b.JoinOrCreate("room", {});
    Poll();
    int id = a.Instantiate("Hero", {}, {}, {std::string("Ann")})->Get<NetworkView>()->id;
    Puppet& own = PuppetIn(a, id);
    own.x = 2;
    own.state = {0.f, std::string("a rather long name of what it does just now"), 5};
    Poll(20);
    own.x = 3;
    Poll(20);
    EXPECT_EQ(PuppetIn(b, id).x, 3);
    EXPECT_EQ(PuppetIn(b, id).count, 5);
    b.Leave();
    Poll();
    b.Join("room");
    Poll(20);
    EXPECT_EQ(PuppetIn(b, id).x, 3);
    EXPECT_EQ(PuppetIn(b, id).count, 5);
    // a value of the wrong type: those before it count, the rest does not
    own.x = 4;
    own.state[1] = 1.5;
    own.state[2] = 6;
    Poll(20);
    EXPECT_EQ(PuppetIn(b, id).x, 4);
    EXPECT_EQ(PuppetIn(b, id).count, 5);
}

TEST_F(RoomsTest, AllAgreeWhenTwoActAtOnce) {
    a.JoinOrCreate("room", {.props = {{"NeedToKill", 9}}});
    b.JoinOrCreate("room", {});
    Poll();
    auto left = [](RoomClient& client) { return *FindProp(client.GetRoom()->props, "NeedToKill"); };
    b.SetRoomProps({{"NeedToKill", 5}});
    for (int i = 0; i < 3; i++) {
        a.SetRoomProps({{"NeedToKill", std::get<int>(left(a)) - 1}});
        a.Poll();
        EXPECT_EQ(left(a), Value(8 - i));  // b's change, which arrives meanwhile, does not undo a's
    }
    Poll();
    EXPECT_EQ(left(a), Value(6));
    EXPECT_EQ(left(b), left(a));

    int orc = a.InstantiateRoomObject("Orc", {}, {}, {std::string("wild")})->Get<NetworkView>()->id;
    Poll();
    b.SetMaster(b.Local().actor);
    Poll();
    EXPECT_TRUE(a.IsMaster()) << "anybody could take the monsters";
    core.leadsParty = [](auto& room, auto& player) { return room == "room" && player == "Bo"; };
    b.SetMaster(b.Local().actor);  // a hears of it only with its next poll
    Ref<Node> late = a.InstantiateRoomObject("Orc", {}, {}, {std::string("late")});
    a.Destroy(a.FindView(orc)->node);
    EXPECT_FALSE(a.FindView(orc));
    Poll();
    EXPECT_TRUE(b.IsMaster());
    EXPECT_FALSE(late);
    EXPECT_TRUE(a.FindView(orc)) << "it is still there for the new master";
    EXPECT_TRUE(b.FindView(orc));
}

TEST_F(RoomsTest, PlaysAloneWithoutTheService) {
    a.Disconnect();
    EXPECT_EQ(a.GetState(), RoomClient::State::Disconnecting);
    Poll();
    a.SetOffline(true);
    a.Connect("0.1");
    EXPECT_TRUE(a.IsConnected());
    a.Create("", {.limit = 2});
    EXPECT_TRUE(a.IsMaster());
    Ref<Node> orc = a.InstantiateRoomObject("Orc", {}, {}, {std::string("wild")});
    a.Call(orc->Get<NetworkView>(), "Hit", RoomTarget::Master, {true});
    EXPECT_EQ(orc->Get<Puppet>()->log, "made(wild) hit1 ");
    a.Disconnect();
    Poll();
    EXPECT_FALSE(a.IsOffline());
    EXPECT_FALSE(orc);
    EXPECT_EQ(diaryA.log, "lobby lost joined lost ");
}

TEST_F(RoomsTest, APoolLendsObjectsAndGetsThemBack) {
    struct Shelf : RoomObjectPool {
        Ref<Node> orc;
        std::string log;
        Ref<Node> Instantiate(const std::string& pattern, Vec3, Quat, const Values&) override {
            if (pattern != "Orc") return {};
            if (!orc) {
                orc = Node::Create("Orc");
                orc->SetActive(false);
                orc->Add<Puppet>();
            }
            return orc;
        }
        void Revive(Ref<Node> node) override { log += node->Get<Puppet>()->log.empty() ? "new " : "again "; }
        void Destroy(Ref<Node> node) override {
            node->SetActive(false);
            log += "back ";
        }
    };
    auto shelf = std::make_shared<Shelf>();
    b.SetPool(shelf);
    a.JoinOrCreate("room", {});
    b.JoinOrCreate("room", {});
    Poll();
    for (const char* name : {"one", "two"}) {
        Ref<Node> orc = a.InstantiateRoomObject("Orc", {}, {}, {std::string(name)});
        Poll();
        EXPECT_TRUE(shelf->orc->Active());
        a.Destroy(orc);
        Poll();
    }
    a.InstantiateRoomObject("Orc", {}, {}, {std::string("three")});
    Poll();
    b.Leave();
    Poll();
    EXPECT_EQ(shelf->log, "new back again back again back ");
    EXPECT_EQ(shelf->orc->Get<Puppet>()->log, "made(one) made(two) made(three) ");
    EXPECT_EQ(shelf->orc->Get<NetworkView>()->id, 0);
}

TEST_F(RoomsTest, CopiesGlideToWhereTheirOwnerIs) {
    for (auto* client : {&a, &b})
        client->make = [](const std::string& name) {
            Ref<Node> node = Node::Create(name);
            node->Add<NetworkTransform>();
            return node;
        };
    a.JoinOrCreate("arena", {});
    b.JoinOrCreate("arena", {});
    Poll();
    Ref<Node> own = a.Instantiate("Fighter", {1, 1});
    int id = own->Get<NetworkView>()->id;
    Poll(20);
    Ref<Node> copy = b.FindView(id)->node;
    own->SetPosition({2, 1});
    float before = 1;
    bool between = false;
    for (int i = 0; i < 60; i++) {
        Poll(1);
        float x = copy->Position().x;
        EXPECT_GE(x, before);
        between |= x > 1.1f && x < 1.9f;
        before = x;
    }
    EXPECT_TRUE(between);
    EXPECT_LT(Distance(copy->Position(), own->Position()), .001f);
}

TEST(RoomStreams, AreRightWhateverGetsLost) {
    std::mt19937 random(5);
    RoomStream out(1), in;
    std::vector<Values> state{{1, std::string("run"), 2.f}, {}, {Vec3{}, true}};
    int read = 0;
    for (int tick = 0; tick < 5000; tick++) {
        if (random() % 3 == 0) state[0][0] = int(random() % 4);
        if (random() % 30 == 0) state[0][1] = std::string(random() % 60, 'a');
        if (random() % 2) state[2][0] = Vec3{float(tick), 0, 0};
        if (random() % 300 == 0) state[1].resize(random() % 3, 7);
        if (random() % 500 == 0) out.ResendBase();
        roomwire::Writer message;
        auto kind = out.Write(state, message);
        if (kind == RoomStream::Kind::Changes && random() % 3 == 0) continue;
        roomwire::Reader reader(message.bytes);
        auto* lists = in.Read(kind, reader);
        ASSERT_TRUE(lists) << tick;
        ASSERT_EQ(*lists, state) << tick;
        read++;
    }
    EXPECT_GT(read, 3000);
}

TEST(RoomRecords, AreReadOnlyAsTheyWereWritten) {
    int hp = 0;
    std::string name = "old";
    UnpackRecord(PackRecord(7, std::string("Orc")), hp, name);
    EXPECT_EQ(name + std::to_string(hp), "Orc7");
    for (Value bad : {PackRecord(8), PackRecord(8, 9), PackRecord(8, std::string("x"), 1), Value(3)}) {
        EXPECT_THROW(UnpackRecord(bad, hp, name), Failure);
        EXPECT_EQ(hp, 7);
    }
}

TEST_F(RoomsTest, DamagedMessagesDropOnlyTheirSender) {
    a.JoinOrCreate("room", {});
    b.JoinOrCreate("room", {});
    Poll();
    std::mt19937 random(1);
    auto before = SetLogWatcher([](bool isError, std::string_view) { return isError; });
    for (int round = 0; round < 3000; round++) {
        int peer = core.Connect();
        core.Receive(peer, std::string("\0\3\0\0\0"
                                       "0.1\1\0\0\0x",
                                       13));
        std::string bytes(random() % 40 + 1, '\0');
        for (char& c : bytes) c = char(random() % (random() % 3 ? 16 : 256));
        core.Receive(peer, bytes);
        core.Disconnect(peer);
    }
    SetLogWatcher(before);
    Poll();
    EXPECT_EQ(a.Players().size(), 2u);
}

TEST(Rooms, ManyCanJoinAtOnce) {
    constexpr int players = 960;
    RoomServerCore core;
    double now = 0;
    core.clock = [&] { return now; };
    int joined = 0, lists = 0, listed = 0;
    auto hear = [&] {
        for (core.Flush(); !core.outgoing.empty(); core.outgoing.pop_front()) {
            roomwire::Reader in(core.outgoing.front().bytes);
            auto kind = roomwire::From(in.Byte());
            joined += kind == roomwire::From::Joined;
            if (kind == roomwire::From::RoomList) {
                lists++;
                listed = in.Int();
            }
        }
    };
    for (int i = 0; i < players; i++, now += 1. / players) {
        int peer = core.Connect();
        auto hello = Message(roomwire::To::Hello), join = Message(roomwire::To::Join);
        hello.Text("0.1");
        hello.Text("");
        join.Byte(std::uint8_t(roomwire::JoinKind::Create));
        join.Text("room" + std::to_string(i));
        join.Byte(true);
        join.Byte(true);
        join.Int(0);
        join.Put(Props());
        join.Int(0);
        join.Put(Props());
        core.Receive(peer, hello.bytes);
        core.Receive(peer, join.bytes);
        hear();
    }
    now += 1;
    hear();
    EXPECT_EQ(joined, players);
    EXPECT_EQ(listed, players);
    EXPECT_LT(lists, 5000);
}

TEST(Rooms, AllWhoseLinesWereCutAreBackAtOnce) {
    constexpr std::size_t players = 960;
    RoomServer service(0);
    ENetAddress address{};
    std::string place = service.Address();
    enet_address_set_host_ip(&address, "127.0.0.1");
    address.port = enet_uint16(std::stoi(place.substr(place.find(':') + 1)));
    for (int time = 0; time < 2; time++) {  // the second time, their old connections still have places
        ENetHost* guests = enet_host_create(nullptr, players, 2, 0, 0);
        guests->checksum = enet_crc32;
        for (std::size_t i = 0; i < players; i++) enet_host_connect(guests, &address, 2, 0);
        std::size_t met = 0;
        ENetEvent event;
        for (auto start = enet_time_get(); met < players && enet_time_get() - start < 10000; service.Poll())
            while (enet_host_service(guests, &event, 0) > 0) met += event.type == ENET_EVENT_TYPE_CONNECT;
        EXPECT_EQ(met, players);
        enet_host_destroy(guests);  // ends the clients without disconnecting them
    }
}

TEST_F(RoomsTest, CallsWaitForWhatIsPlacedInTheNextScene) {
    Scenes::SetBuilder([](const std::string&) {
        Ref<Node> gate = Node::Create("Gate");
        gate->SetActive(false);
        gate->Add<Puppet>();
        gate->Add<NetworkView>()->id = 7;
        gate->SetActive(true);
    });
    Scenes::OnLoaded([](const std::string&) { RoomClient::Game().HoldMessages(false); });
    RoomClient& game = RoomClient::Game();
    game.SetTransportMaker(LocalTransportMaker(core));
    game.Connect("0.1");
    game.Poll();
    game.JoinOrCreate("room", {});
    game.Poll();
    game.HoldMessages(true);
    roomwire::Writer call;
    call.Byte(std::uint8_t(roomwire::From::Call));
    call.Byte(1);
    call.Int(9);
    call.Int(7);
    call.Text("Hit");
    call.Put(Values{4});
    core.outgoing.push_back({3, call.bytes, true});
    game.Poll();
    Scenes::Load("Cave");
    Loop::Step();
    EXPECT_EQ(Node::FindActive("Gate")->Get<Puppet>()->log, "hit4 ");
    game.ResetConnection();
}

TEST_F(RoomsTest, TheGameGoesOnWhateverTheServiceSends) {
    using namespace roomwire;
    a.JoinOrCreate("room", {});
    b.JoinOrCreate("room", {});
    Poll();
    auto message = [](From kind, auto&&... numbers) {
        Writer out;
        out.Byte(std::uint8_t(kind));
        (out.Int(numbers), ...);
        return out.bytes;
    };
    auto object = [&](int id, int span) {
        Writer out;
        out.Byte(std::uint8_t(From::Instantiated));
        out.Int(2);
        out.Byte(0);
        out.Int(id);
        out.Int(span);
        out.Text("Orc");
        out.Put(Value(Vec3{}));
        out.Put(Value(Quat{}));
        out.Put(Values{});
        return out.bytes;
    };
    const std::string bad[] = {
        "",
        "\xff",
        message(From::Joined, 7, 1 << 30),    // would put the client into another room, but is cut short
        message(From::RoomList, 0x7fffffff),  // more rooms than there are bytes
        object(-1852730991, -1852730991),     // ids that wrap around
        object(0x7fffffff, 2),
        object(5, 1),                                  // an id that only objects placed in a scene have
        message(From::StreamBase, 200001, 0x01010101)  // a state that ends early
    };
    int errors = 0;
    auto before = SetLogWatcher([&](bool isError, std::string_view) {
        errors += isError;
        return false;
    });
    for (auto& bytes : bad) core.outgoing.push_back({1, bytes, true});
    Poll();
    SetLogWatcher(before);
    EXPECT_EQ(errors, int(std::size(bad)));
    EXPECT_EQ(a.GetState(), RoomClient::State::InRoom);
    EXPECT_EQ(a.GetRoom()->name, "room");
    EXPECT_EQ(a.Players().size(), 2u);
    EXPECT_TRUE(a.Instantiate("Hero", {}, {}, {std::string("Ann")}));
}

TEST_F(RoomsTest, WhoIsNotHeardKnocksAnewSoon) {
    static RoomTransport::Link link;
    struct Nowhere : RoomTransport {
        Link State() override { return link; }
        void Send(const std::string&, bool) override {}
        bool Receive(std::string&) override { return false; }
    };
    a.Disconnect();
    Poll();
    a.SetTransportMaker([](auto&, int) { return std::make_unique<Nowhere>(); });
    // `Opening`: there is no connection. `Open`: only this end has one.
    for (auto state : {RoomTransport::Link::Opening, RoomTransport::Link::Open}) {
        link = state;
        diaryA.log.clear();
        a.Connect("0.1");
        Poll(3 * 60);
        EXPECT_EQ(diaryA.log, "unreachable ");
    }
}

TEST_F(RoomsTest, AfterAGapInAPhonesLineAllAgreeWithinASecond) {
    RoomServer server;
    SlowLine line(server);
    auto run = [&](double seconds, auto&& until) {
        double start = Time::RealSecondsSinceStart();
        while (!until() && Time::RealSecondsSinceStart() - start < seconds) {
            server.Poll();
            Poll(1);
        }
        return Time::RealSecondsSinceStart() - start;
    };
    for (auto* client : {&a, &b}) {
        client->Disconnect();
        client->SetTransportMaker(MakeUdpTransport);
        client->SetServer(client == &a ? line.Address() : server.Address());
    }
    Poll();
    for (auto* client : {&a, &b}) {
        client->Connect("0.1");
        run(5, [&] { return client->RoomList() != nullptr; });
        client->JoinOrCreate("room", {});
        run(5, [&] { return client->GetRoom() != nullptr; });
    }
    int id = a.Instantiate("Hero", {}, {}, {std::string()})->Get<NetworkView>()->id;
    run(5, [&] { return bool(b.FindView(id)); });
    ASSERT_TRUE(b.FindView(id));
    int blow = 0;
    for (double gap = 2; gap <= 7; gap++) {
        run(3, [] { return false; });
        line.isCut[SlowLine::Game] = line.isCut[SlowLine::Service] = true;
        run(gap, [&] {
            a.Call(a.FindView(id), "Hit", RoomTarget::Others, {++blow});
            return false;
        });
        line.isCut[SlowLine::Game] = line.isCut[SlowLine::Service] = false;
        double late = run(10, [&] { return PuppetIn(b, id).log.ends_with("hit" + std::to_string(blow) + " "); });
        EXPECT_LT(late, 2.5) << "after " << gap << " s";
    }
    line.isCut[SlowLine::Game] = true;
    double unaware = run(20, [&] {
        b.Call(b.FindView(id), "Hit", RoomTarget::Others, {0});
        return !a.IsConnected();
    });
    EXPECT_LT(unaware, roomwire::connectionTimeoutSeconds + 1) << "who was dropped must not fight on alone";
}

TEST_F(RoomsTest, MeetsOverTheNetworkAndAgainAfterTheServiceWasGone) {
    auto server = std::make_unique<RoomServer>();
    std::string address = server->Address();
    auto run = [&](auto&& until) {
        EXPECT_TRUE(Loop::WaitForNetworkAnswer(until, [&] {
            if (server) server->Poll();
            Poll(1);
            usleep(300);
        }));
    };
    auto connect = [&] {
        for (auto* client : {&a, &b}) client->Connect("0.1");
        run([&] { return a.RoomList() && b.RoomList(); });
    };
    for (auto* client : {&a, &b}) {
        client->Disconnect();
        client->SetTransportMaker(MakeUdpTransport);
        client->SetServer(address);
        client->SetMtu(520);
    }
    Poll();
    connect();
    a.JoinRandom({{"Type", std::string("BossRaid")}});  // one of the standing rooms
    run([&] { return a.GetRoom() != nullptr; });
    EXPECT_TRUE(FindProp(a.GetRoom()->props, "Boss"));
    b.Join(a.GetRoom()->name);
    run([&] { return a.Players().size() == 2; });
    std::string speech(5000, 'x');  // more than fits one packet
    int id = a.Instantiate("Hero", {}, {}, {speech})->Get<NetworkView>()->id;
    PuppetIn(a, id).x = 7;
    run([&] { return b.FindView(id) && PuppetIn(b, id).x == 7; });
    EXPECT_EQ(PuppetIn(b, id).log, "made(" + speech + ") ");

    Poll(30);
    server->Poll();
    a.Call(a.FindView(id), "Hit", RoomTarget::Others, {1});
    // within one frame
    a.Poll();
    server->Poll();
    b.Poll();
    EXPECT_TRUE(PuppetIn(b, id).log.ends_with("hit1 "));

    diaryA.log.clear();
    server.reset();
    run([&] { return !a.IsConnected() && !b.IsConnected(); });
    EXPECT_EQ(diaryA.log, "lost ");
    EXPECT_FALSE(b.FindView(id));
    server = std::make_unique<RoomServer>(std::stoi(address.substr(address.find(':') + 1)));
    connect();
    EXPECT_EQ(diaryA.log, "lost lobby ");
}
