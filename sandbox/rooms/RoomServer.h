// The room service on a port of this machine.
#pragma once
#include <memory>
#include <string>

#include "engine/net/rooms/RoomTransport.h"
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
engine::RoomTransportMaker LocalRooms(RoomServerCore& core);

}  // namespace sandbox
