// What carries messages to the room service and back.
#pragma once
#include <functional>
#include <memory>
#include <string>

namespace engine {

class RoomTransport {
public:
    enum class Link { Opening, Open, Closed };
    virtual ~RoomTransport() = default;
    virtual Link State() = 0;
    virtual void Send(const std::string& bytes, bool reliable) = 0;
    virtual bool Receive(std::string& bytes) = 0;  // takes the next message; false if none has come
    virtual void Flush() {}
    // At the program's end: waits a moment until the last messages have arrived.
    virtual void FlushAndWait() { Flush(); }
};

// The address is "host:port"; `mtu` is the largest size of a packet in bytes, 0 for the usual one.
using RoomTransportMaker = std::function<std::unique_ptr<RoomTransport>(const std::string& address, int mtu)>;
std::unique_ptr<RoomTransport> MakeUdpTransport(const std::string& address, int mtu);

}  // namespace engine
