#include <enet/enet.h>

#include "engine/core/Base.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/Resend.h"
#include "engine/net/rooms/RoomTransport.h"
#include "engine/net/rooms/RoomWire.h"

namespace engine {

namespace {
class UdpTransport : public RoomTransport {
public:
    UdpTransport(const std::string& address, int mtu) {
        static const bool ready = enet_initialize() == 0;
        auto colon = address.rfind(':');
        ENetAddress to{};
        host = ready && colon != std::string::npos ? enet_host_create(nullptr, 1, RoomChannelCount, 0, 0) : nullptr;
        if (!host || enet_address_set_host(&to, address.substr(0, colon).c_str()) != 0) return;
        to.port = enet_uint16(ToIntOr0(address.substr(colon + 1)));
        host->checksum = enet_crc32;  // as the service does: both ends must agree
        host->maximumPacketSize = roomwire::maxReceivedBytes;
        if (mtu > 0) host->mtu = std::clamp<enet_uint32>(enet_uint32(mtu), ENET_PROTOCOL_MINIMUM_MTU, host->mtu);
        peer = enet_host_connect(host, &to, RoomChannelCount, 0);
        if (peer) {
            link = Link::Opening;
            enet_peer_timeout(peer, 0, roomwire::transportTimeoutMilliseconds, roomwire::transportTimeoutMilliseconds);
        }
    }
    ~UdpTransport() override {
        if (peer) enet_peer_disconnect_now(peer, 0);
        if (host) enet_host_destroy(host);
    }
    Link State() override { return link; }
    void Send(const std::string& bytes, bool reliable) override {
        if (link != Link::Open) return;
        auto* packet = enet_packet_create(bytes.data(), bytes.size(),
                                          reliable ? ENET_PACKET_FLAG_RELIABLE : ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT);
        if (enet_peer_send(peer, reliable ? ReliableChannel : StateChannel, packet) != 0) enet_packet_destroy(packet);
    }
    bool Receive(std::string& bytes) override {
        if (peer) LimitResendWait(*peer);
        ENetEvent event;
        while (host && enet_host_service(host, &event, 0) > 0) {
            if (event.type == ENET_EVENT_TYPE_CONNECT)
                link = Link::Open;
            else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
                link = Link::Closed;
                peer = nullptr;
            } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
                bytes.assign(reinterpret_cast<char*>(event.packet->data), event.packet->dataLength);
                enet_packet_destroy(event.packet);
                return true;
            }
        }
        return false;
    }
    void Flush() override {
        if (host) enet_host_flush(host);
    }
    // Disconnects only after the queued messages have been sent, and waits up to half a second for that.
    void FlushAndWait() override {
        constexpr enet_uint32 longest = 500, turn = 20;  // milliseconds
        if (link != Link::Open) return;
        enet_peer_disconnect_later(peer, 0);
        for (auto end = enet_time_get() + longest; peer && enet_time_get() < end;) {
            ENetEvent event;
            if (enet_host_service(host, &event, turn) <= 0) continue;
            if (event.type == ENET_EVENT_TYPE_RECEIVE) enet_packet_destroy(event.packet);
            if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
                link = Link::Closed;
                peer = nullptr;
            }
        }
    }

private:
    ENetHost* host = nullptr;
    ENetPeer* peer = nullptr;
    Link link = Link::Closed;
};
}  // namespace

void LimitResendWait(ENetPeer& peer) {
    constexpr enet_uint32 patience = 250;  // milliseconds
    const enet_uint32 longest = peer.roundTripTime + patience;
    auto& sent = peer.sentReliableCommands;
    for (auto* command = enet_list_begin(&sent); command != enet_list_end(&sent); command = enet_list_next(command)) {
        auto& wait = reinterpret_cast<ENetOutgoingCommand*>(command)->roundTripTimeout;
        wait = std::min(wait, longest);
    }
    peer.nextTimeout = enet_time_get();  // when ENet next compares the waits with the time
}

std::unique_ptr<RoomTransport> MakeUdpTransport(const std::string& address, int mtu) {
    return std::make_unique<UdpTransport>(address, mtu);
}

}  // namespace engine
