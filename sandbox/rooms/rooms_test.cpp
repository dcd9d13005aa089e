#include <gtest/gtest.h>

#include <random>

#include "engine/core/Loop.h"
#include "engine/net/rooms/RoomClient.h"
#include "sandbox/rooms/RoomServer.h"

using namespace engine;
using namespace sandbox;

namespace {

struct Puppet : Component, Networked {
    std::string log;
    float x = 0;
    void OnInstantiated(NetworkView& view) override { log += "made(" + Convert<std::string>(view.data.at(0)) + ") "; }
    void WriteStream(Values& values) override { values = {x, std::string("run")}; }
    void ReadStream(StreamReader& reader) override { x = reader.Next<float>(); }
    void Hit(int damage) { log += "hit" + std::to_string(damage) + " "; }
    void Hit2(int damage, std::string by) { log += by + " "; }
    void Secret() { log += "secret "; }
};
FIELDS(Puppet, Component)
CALLS(Puppet, Secret)
PEER_CALLS(Puppet, Hit, Hit2)

struct Diary : RoomEvents {
    std::string log;
    void OnJoinedRoom() override { log += "joined "; }
    void OnLeftRoom() override { log += "left "; }
    void OnLobbyJoined() override { log += "lobby "; }
    void OnJoinFailed(int, const std::string& message) override { log += "failed:" + message + " "; }
    void OnPlayerLeft(const RoomPlayer& player) override { log += player.name + " went "; }
    void OnMasterChanged(const RoomPlayer& player) override { log += player.name + " leads "; }
    void OnDisconnected() override { log += "lost "; }
};

}  // namespace

struct RoomsTest : testing::Test {
    RoomServerCore core;
    RoomClient a, b;
    Diary diaryA, diaryB;
    void SetUp() override {
        for (auto* client : {&a, &b}) {
            client->SetTransport(LocalRooms(core));
            client->make = [](const std::string& name) {
                Ref<Node> node = Node::Create(name);
                node->SetActive(false);
                auto puppet = node->Add<Puppet>();
                node->Add<NetworkView>()->observed = {puppet};
                return node;
            };
            client->SetLocalName(client == &a ? "Ann" : "Bo");
        }
        a.AddReceiver(&diaryA), b.AddReceiver(&diaryB);
        a.Connect("0.1"), b.Connect("0.1");
        Poll();
    }
    void TearDown() override { Loop::Reset(); }
    void Poll(int times = 3) {
        while (times-- > 0) a.Poll(), b.Poll(), Loop::Step();
    }
    static Puppet& PuppetIn(RoomClient& client, int id) { return *client.FindView(id)->node->Get<Puppet>(); }
};

TEST_F(RoomsTest, LateComersSeeWhatThereIsInOrder) {
    EXPECT_TRUE(a.JoinOrCreate("1:Channel1", {.limit = 2, .props = {{"map", 3}}, .listed = {"map"}}));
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
    b.Call(b.FindView(id), "Secret", RoomTarget::All);  // not listed for peers
    b.Destroy(b.FindView(id)->node);                    // not its own
    Poll();
    EXPECT_EQ(PuppetIn(a, id).log, "made(Ann) hit5 hit6 ");
    a.Destroy(hero);
    Poll();
    EXPECT_FALSE(b.FindView(id));
}

TEST_F(RoomsTest, TheRoomGoesOnWhenItsMasterLeaves) {
    a.JoinOrCreate("party", {}), b.JoinOrCreate("party", {});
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

TEST_F(RoomsTest, RefusalsSayWhy) {
    a.Create("small", {.limit = 1});
    Poll();
    b.Join("small"), Poll();
    b.Join("nowhere"), Poll();
    EXPECT_EQ(diaryB.log, "lobby failed:Game full failed:Game does not exist ");
    b.Create("small", {}), Poll();
    EXPECT_EQ(b.GetState(), RoomClient::State::Lobby);
    a.Leave();
    EXPECT_FALSE(a.Join("x"));
    Poll();
    EXPECT_EQ(diaryA.log, "lobby joined left lobby ");
    Poll();
    EXPECT_EQ(b.RoomList()->size(), 0u);  // empty rooms vanish
}

TEST_F(RoomsTest, HeldMessagesWaitAndCopiesOutliveASceneChange) {
    a.JoinOrCreate("stage", {}), b.JoinOrCreate("stage", {});
    Poll();
    int hero = a.Instantiate("Hero", {}, {}, {std::string("Ann")})->Get<NetworkView>()->id;
    a.Call(a.FindView(hero), "Hit", RoomTarget::OthersBuffered, {1});
    Poll();
    a.FindView(hero)->node->KeepAcrossScenes();
    b.Hold(true);
    a.Call(a.FindView(hero), "Hit2", RoomTarget::Others, {2, std::string("later")});
    Scenes::Load("Forest");
    Poll();
    EXPECT_FALSE(b.FindView(hero));  // it went with the hub
    b.Hold(false);
    ASSERT_TRUE(b.FindView(hero));
    EXPECT_EQ(PuppetIn(b, hero).log, "made(Ann) hit1 ");
}

TEST_F(RoomsTest, DamagedMessagesDropOnlyTheirSender) {
    a.JoinOrCreate("room", {}), b.JoinOrCreate("room", {});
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

TEST(RoomServer, SpeaksOverTheNetwork) {
    RoomServer server;
    RoomClient client;
    Diary diary;
    client.SetServer(server.Address());
    client.AddReceiver(&diary);
    client.Connect("0.1");
    auto run = [&](auto&& until) {
        for (int i = 0; i < 2000 && !until(); i++) server.Poll(), client.Poll(), usleep(500);
    };
    run([&] { return client.IsConnected(); });
    client.JoinOrCreate("room", {});
    run([&] { return client.GetRoom() != nullptr; });
    EXPECT_EQ(diary.log, "lobby joined ");
}
