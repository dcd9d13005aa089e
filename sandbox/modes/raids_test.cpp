// A raid with bare links: what its players are told of each other, and of its end.
#include "sandbox/modes/Raids.h"

#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "sandbox/World_test.h"

using namespace engine;
using namespace sandbox;

namespace {

struct Raider {
    EventClient link;
    RoomClient room;
    int players = 0, result = 0;

    Raider(Sandbox& world, const std::string& name) {
        link.SetAddress(world.WebAddress());
        link.On("YOUR_NAME", [this, name, uuid = SignIn(world.store, name)](const JSONNode&) {
            link.Emit("MY_NAME", "{\"name\":\"" + name + "\",\"uuid\":\"" + uuid + "\"}");
        });
        link.On("PlayerSetEquipment", [this](const JSONNode& data) { players = data["List"].Count(); });
        link.On("BOSSRAID_END", [this](const JSONNode& data) { result = data["retCode"].AsInt(); });
        link.Connect();
        room.SetServer(world.rooms.Address());
        room.SetLocalName(name);
        room.Connect("0.1");
    }
    void Dress(const std::string& pieces) {
        link.Emit("BOSSRAID_PlayerSetEquipment", "{\"equipment\":\"" + pieces + "\",\"gender\":1,\"viewID\":1001}");
    }
};

}  // namespace

TEST(Raids, EachHearsWhoWearsWhatAndHowItEnds) {
    Sandbox world{""};
    Raider ann(world, "Ann"), ben(world, "Ben"), cleo(world, "Cleo");
    int hook = Loop::On(Loop::Phase::Deliver, [&] {
        world.Poll();
        for (Raider* one : {&ann, &ben, &cleo}) one->link.Poll(), one->room.Poll();
    });
    auto waits = [](auto what) { return Loop::RunUntil(what, 20); };
    for (Raider* one : {&ann, &ben, &cleo}) {
        ASSERT_TRUE(waits([&] { return one->room.GetState() == RoomClient::State::Lobby; }));
        one->room.JoinOrCreate(one == &cleo ? "Titan" : "Golem", {});
        ASSERT_TRUE(waits([&] { return one->room.GetRoom() != nullptr; }));
    }
    std::string whole = "a,b,c,d,e,f,g,h,i,j,k,l,m,n,o";
    ASSERT_TRUE(waits([&] { return world.events.ByName("Ann") && world.events.ByName("Ben"); }));
    ann.Dress(whole), cleo.Dress(whole);
    ASSERT_TRUE(waits([&] { return ann.players == 1 && cleo.players == 1; }));
    ben.Dress("a,b");
    ben.Dress(whole);
    EXPECT_TRUE(waits([&] { return ann.players == 2 && ben.players == 2; }));
    EXPECT_EQ(cleo.players, 1) << "that is another raid";

    ben.link.Emit("BOSSRAID_USEROUT", "{}");
    ann.Dress(whole);
    EXPECT_TRUE(waits([&] { return ann.players == 1; }));
    Raids::Of(world.events).End("Titan", true);
    EXPECT_TRUE(waits([&] { return cleo.result == 1; }));
    double before = std::exchange(Raids::lasts, 0);
    EXPECT_TRUE(waits([&] { return ann.result == -1; }));
    EXPECT_EQ(ben.result, 0) << "he has left";
    Raids::lasts = before;
    Loop::Off(hook);
}
