// Throws damaged messages at both ends of the room service. Needs clang's fuzzer:
//   cmake --preset fuzz && cmake --build build/fuzz --target rooms_fuzz && build/fuzz/rooms_fuzz -max_total_time=120
#include "engine/core/Loop.h"
#include "engine/net/rooms/NetworkTransform.h"
#include "sandbox/rooms/RoomServer.h"

using namespace engine;
using namespace sandbox;

namespace {

struct Target : Component, NetworkedComponent {
    void Hit(int damage, std::string by) {}
    void ReadStream(StreamReader& reader) override {
        reader.Next<int>();
        reader.Next();
        reader.Next<std::string>();
    }
};
FIELDS(Target, Component)
PEER_CALLS(Target, Hit)

// The fuzzer's input is a row of messages. Before each stand its length and the number of its sender.
struct Messages {
    std::string_view left;
    bool Next(int& sender, std::string& message) {
        if (left.size() < 2) return false;
        std::size_t length = std::min<std::size_t>(std::uint8_t(left[0]), left.size() - 2);
        sender = left[1] & 1;
        message = left.substr(2, length);
        left.remove_prefix(2 + length);
        return true;
    }
};

struct Script : RoomTransport {
    explicit Script(Messages messages) : messages(messages) {}
    Messages messages;
    Link State() override { return Link::Open; }
    void Send(const std::string&, bool) override {}
    bool Receive(std::string& bytes) override {
        int sender;
        return messages.Next(sender, bytes);
    }
};

Ref<Node> MakeTarget(const std::string& name) {
    Ref<Node> node = Node::Create(name);
    auto target = node->Add<Target>();
    node->Add<NetworkTransform>();
    node->Add<NetworkView>()->observed = {target};
    return node;
}

void FuzzGame(Messages messages) {
    constexpr int steps = 3, stepWithSceneChange = 1;
    {
        RoomClient client;
        client.SetTransportMaker([&](const std::string&, int) { return std::make_unique<Script>(messages); });
        client.make = MakeTarget;
        client.Connect("0.1");
        for (int step = 0; step < steps; step++) {
            client.Poll();
            const bool changesScene = step == stepWithSceneChange;  // then messages wait
            client.HoldMessages(changesScene);
            Loop::Step();
        }
    }
    Loop::Reset();
}

std::string Greeting() {
    using namespace roomwire;
    Writer hello;
    hello.Byte(std::uint8_t(To::Hello));
    hello.Text("0.1");
    hello.Text("x");
    return hello.bytes;
}
std::string JoinMessage() {
    using namespace roomwire;
    constexpr bool visible = true, open = true;
    constexpr int unlimited = 0, lobbyProps = 0;
    Writer join;
    join.Byte(std::uint8_t(To::Join));
    join.Byte(std::uint8_t(JoinKind::JoinOrCreate));
    join.Text("room");
    join.Byte(visible);
    join.Byte(open);
    join.Int(unlimited);
    join.Put(Props());
    join.Int(lobbyProps);
    join.Put(Props());
    return join.bytes;
}
int ConnectPlayer(RoomServerCore& core) {
    const int peer = core.Connect();
    core.Receive(peer, Greeting());
    core.Receive(peer, JoinMessage());
    return peer;
}

void FuzzService(Messages messages) {
    RoomServerCore core;
    int peers[2] = {ConnectPlayer(core), ConnectPlayer(core)};
    int sender;
    for (std::string message; messages.Next(sender, message);) {
        core.Receive(peers[sender], message);
        core.Flush();
        const bool wasDropped = !core.outgoing.empty() && core.outgoing.back().drop;
        core.outgoing.clear();
        if (wasDropped) peers[sender] = ConnectPlayer(core);
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static bool quiet = [] {
        SetLogWatcher([](bool, std::string_view) { return false; });
        return true;
    }();
    if (!quiet || size < 1) return 0;
    Messages messages{{reinterpret_cast<const char*>(data) + 1, size - 1}};
    if (data[0] & 1)
        FuzzGame(messages);
    else
        FuzzService(messages);
    return 0;
}
