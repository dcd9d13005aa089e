// The room service on a port of this machine.
#pragma once
#include <memory>
#include <string>

#include "engine/net/rooms/RoomClient.h"
#include "sandbox/rooms/RoomServerCore.h"

namespace sandbox {

class RoomServer {
public:
    explicit RoomServer(int port = 0);  // 0: one that is free
    ~RoomServer();
    std::string Address() const;
    void Poll();
    RoomServerCore core;

private:
    struct Host;
    std::unique_ptr<Host> host;
};

// A link within this program, for tests: no sockets, nothing is lost.
engine::RoomTransportMaker LocalTransportMaker(RoomServerCore& core);

// What a client without a game makes of each object: a bare one, on which a T takes part in its state.
template <class T>
engine::Ref<engine::Node> MakeNetworkNode(const std::string& name) {
    auto node = engine::Node::Create(name);
    node->SetActive(false);
    auto part = node->Add<T>();
    node->Add<engine::NetworkView>()->observed = {part};
    return node;
}

}  // namespace sandbox
