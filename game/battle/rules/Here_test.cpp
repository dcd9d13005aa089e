#include "game/battle/rules/Here.h"

#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "game/battle/rules/Exchange.h"
#include "game/core/records/RoomRecords.h"
#include "sandbox/rooms/RoomServer.h"

namespace {

struct Imp : Component, Told {
    enum class Mood { Calm, Angry };
    Mood mood = Mood::Calm;
    EnemyStat health{90};
    float reach = 1;
    Vec3 heard;
    bool hasEnd = true;
    std::string log;

    void OnCreated() override { Begin(*this); }
    void OnFirstFrame() override { log += "starts at " + Convert<std::string>(view->data.at(0)) + " "; }
    void State(Exchange& with) override {
        with(health);
        with(mood);
        with(node->LocalPosition(), [this](Vec3 at) { heard = at; });
        if (with.IsReading() ? with.HasNext<float>() : hasEnd) with(reach);
    }
    void Roar(int times) { log += "roars " + std::to_string(times) + " "; }
};
FIELDS(Imp, Component)
PEER_CALLS(Imp, Roar)

struct HereTest : testing::Test {
    sandbox::RoomServerCore core;
    RoomClient other;
    void SetUp() override {
        for (auto* client : {&RoomClient::Game(), &other}) {
            client->SetTransportMaker(sandbox::LocalTransportMaker(core));
            client->make = [](const std::string& name) {
                Ref<Node> node = Node::Create(name);
                node->SetActive(false);
                node->Add<NetworkView>();
                node->Add<Imp>();
                return node;
            };
        }
    }
    void TearDown() override {
        Here::room.clear();
        RoomClient::Game().ResetConnection();
        RoomClient::Game().SetTransportMaker(MakeUdpTransport);
        Loop::Reset();
    }
    void Meet() {
        for (auto* client : {&other, &RoomClient::Game()}) {
            client->Connect("0.1");
            client->Poll();
        }
        other.JoinOrCreate("cave", {});
        RoomClient::Game().JoinOrCreate("cave", {});
        Pass(2);
    }
    void Pass(int frames) {
        while (frames-- > 0) {
            other.Poll();
            Loop::Step();
        }
    }
    static Imp& ImpIn(RoomClient& client, int view) { return *client.FindView(view)->node->Get<Imp>(); }
};

TEST_F(HereTest, AloneEverythingIsOnesOwnAndBeginsAsInARoom) {
    EXPECT_TRUE(Here::IsSolo() && Here::IsRoomMaster() && !Here::Waiting());
    auto imp = Here::Make("Imp", {std::string("the gate")}, true)->Get<Imp>();
    int first = imp->node->Get<NetworkView>()->id;
    Loop::Step();
    EXPECT_TRUE(Here::IsMine(*imp) && imp->Mine());
    Here::SendCall(*imp, "Roar", {1});
    Here::SendCall(*imp, "Roar", {2}, RoomTarget::All);
    Here::SendCall(*imp, "Roar", {3}, RoomTarget::Master);
    EXPECT_EQ(imp->log, "starts at the gate roars 2 roars 3 ");
    Here::Remove(imp->node);
    EXPECT_FALSE(imp);
    EXPECT_NE(Here::Make("Imp", {std::string("the gate")})->Get<NetworkView>()->id, first);
}

TEST_F(HereTest, InARoomTheMasterLeadsAndTheOthersFollow) {
    Here::room = "cave";
    EXPECT_TRUE(Here::Waiting());
    EXPECT_FALSE(Here::IsRoomMaster());
    EXPECT_FALSE(Here::Make("Imp", {std::string("nowhere")}));
    Meet();
    EXPECT_FALSE(Here::Waiting() || Here::IsRoomMaster());
    EXPECT_FALSE(Here::Make("Imp", {std::string("a guest")}, true));

    int view = other.InstantiateRoomObject("Imp", {}, {}, {std::string("the pit")})->Get<NetworkView>()->id;
    Pass(2);
    Imp &led = ImpIn(other, view), &copy = ImpIn(RoomClient::Game(), view);
    EXPECT_FALSE(Here::IsMine(copy) || copy.Mine());
    Here::SendCall(copy, "Roar", {4}, RoomTarget::Master);
    led.health.tempEnemyHp = 12.5;
    led.mood = Imp::Mood::Angry;
    led.reach = 3;
    led.node->SetLocalPosition({5, 1});
    Pass(10);
    EXPECT_EQ(led.log, "starts at the pit roars 4 ");
    EXPECT_EQ(copy.log, "starts at the pit ");
    EXPECT_EQ(copy.health.tempEnemyHp, 12.5);
    EXPECT_EQ(copy.mood, Imp::Mood::Angry);
    EXPECT_EQ(copy.heard, Vec3(5, 1));
    EXPECT_EQ(copy.reach, 3);
    led.hasEnd = false;
    led.reach = 7;
    led.mood = Imp::Mood::Calm;
    Pass(10);
    EXPECT_EQ(copy.mood, Imp::Mood::Calm);
    EXPECT_EQ(copy.reach, 3) << "whoever writes it ends earlier";

    other.Disconnect();
    Pass(2);
    EXPECT_TRUE(Here::IsRoomMaster() && Here::IsMine(copy) && copy.Mine());
    Here::Remove(copy.node);
    EXPECT_FALSE(RoomClient::Game().FindView(view));
}

// In the mine, as in the village, there is no fight, and so no `Here::room`.
TEST_F(HereTest, WithoutAFightOtherPlayersCharactersAreStillTheirs) {
    Meet();
    int own = RoomClient::Game().Instantiate("Imp", {}, {}, {std::string("the ore")})->Get<NetworkView>()->id;
    int view = other.Instantiate("Imp", {}, {}, {std::string("the ore")})->Get<NetworkView>()->id;
    Pass(2);
    EXPECT_TRUE(ImpIn(RoomClient::Game(), own).Mine());
    EXPECT_FALSE(ImpIn(RoomClient::Game(), view).Mine());
}

TEST(WayTest, IsEvenThoughEverySecondPlaceComesLate) {
    Way way;
    Vec3 at = way.Next({9, 9});
    EXPECT_EQ(at, Vec3(9, 9)) << "nothing is known yet";
    way.To({1, 0});
    at = way.Next(at);
    EXPECT_EQ(at, Vec3(1, 0)) << "the first place needs no way";
    for (int place = 2; place < 12; place++) {
        way.To({float(place), 0});
        for (int steps = place % 2 ? 3 : 7; steps > 0; steps--) {
            float before = std::exchange(at, way.Next(at)).x;
            EXPECT_NEAR(at.x - before, .2f, .08f) << "he neither stands still nor rushes";
        }
    }
}

}  // namespace
