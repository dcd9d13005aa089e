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

void FuzzGame(Messages messages) {
    {
        RoomClient client;
        client.SetTransportMaker([&](const std::string&, int) { return std::make_unique<Script>(messages); });
        client.make = [](const std::string& name) {
            Ref<Node> node = Node::Create(name);
            auto target = node->Add<Target>();
            node->Add<NetworkTransform>();
            node->Add<NetworkView>()->observed = {target};
            return node;
        };
        client.Connect("0.1");
        constexpr int steps = 3;
        for (int i = 0; i < steps; i++) {
            client.Poll();
            const bool changesScene = i == 1;  // then messages wait
            client.HoldMessages(changesScene);
            Loop::Step();
        }
    }
    Loop::Reset();
}

void FuzzService(Messages messages) {
    using namespace roomwire;
    RoomServerCore core;
    int peers[2] = {};
    auto join = [&](int& peer) {
        peer = core.Connect();
        Writer hello, room;
        hello.Byte(std::uint8_t(To::Hello));
        hello.Text("0.1");
        hello.Text("x");
        room.Byte(std::uint8_t(To::Join));
        room.Byte(std::uint8_t(JoinKind::JoinOrCreate));
        room.Text("room");
        room.Byte(1);
        room.Byte(1);
        room.Int(0);
        room.Put(Props());
        room.Int(0);
        room.Put(Props());
        core.Receive(peer, hello.bytes);
        core.Receive(peer, room.bytes);
    };
    join(peers[0]);
    join(peers[1]);
    int sender;
    for (std::string message; messages.Next(sender, message);) {
        core.Receive(peers[sender], message);
        core.Flush();
        bool dropped = !core.outgoing.empty() && core.outgoing.back().drop;
        core.outgoing.clear();
        if (dropped) join(peers[sender]);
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
