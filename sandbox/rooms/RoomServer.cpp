#include "sandbox/rooms/RoomServer.h"

#include <enet/enet.h>

#include "engine/core/Base.h"
#include "engine/net/rooms/Resend.h"
#include "sandbox/rooms/StandingRooms.h"

namespace sandbox {

using namespace engine;

struct RoomServer::Host {
    ENetHost* enet = nullptr;
    std::map<int, ENetPeer*> peers;
    // peers that have not confirmed their connection yet, and since when
    std::map<ENetPeer*, enet_uint32> unconfirmedSince;
    enet_uint32 lastCheckTime = 0;

    // Disconnects peers that do not confirm their connection within a second. A request to connect can come from a
    // forged address; a confirmation can't.
    void DropUnconfirmed() {
        // pause: between two checks, as there can be thousands of peers
        constexpr enet_uint32 longest = 1000, pause = 100;
        if (enet_time_get() - lastCheckTime < pause) return;
        lastCheckTime = enet_time_get();
        for (std::size_t i = 0; i < enet->peerCount; i++) {
            ENetPeer* peer = &enet->peers[i];
            if (peer->state != ENET_PEER_STATE_ACKNOWLEDGING_CONNECT)
                unconfirmedSince.erase(peer);
            else if (enet_time_get() - unconfirmedSince.emplace(peer, enet_time_get()).first->second > longest)
                enet_peer_reset(peer);
        }
    }
};

RoomServer::RoomServer(int port) : host(std::make_unique<Host>()) {
    static const bool ready = enet_initialize() == 0;
    ENetAddress address{};
    enet_address_set_host_ip(&address, "127.0.0.1");
    address.port = enet_uint16(port);
    // As many peers as possible: a lost connection still counts as one for a while, and its player connects again at
    // once.
    constexpr std::size_t places = ENET_PROTOCOL_MAXIMUM_PEER_ID;
    host->enet = ready ? enet_host_create(&address, places, 2, 0, 0) : nullptr;
    if (!host->enet) Fail("The room service couldn't find a free port.");
    host->enet->checksum = enet_crc32;
    host->enet->maximumPacketSize = roomwire::maxMessageBytes + 1024;
    AddStandingRooms(core);
}
RoomServer::~RoomServer() {
    for (auto& [id, peer] : host->peers) enet_peer_disconnect_now(peer, 0);
    if (host->enet) enet_host_destroy(host->enet);
}
std::string RoomServer::Address() const {
    ENetAddress address{};
    enet_socket_get_address(host->enet->socket, &address);
    return "127.0.0.1:" + std::to_string(address.port);
}

void RoomServer::Poll() {
    constexpr enet_uint32 longest = 10;  // so that a peer that sends without end holds up nobody else
    enet_uint32 start = enet_time_get();
    for (auto& [id, peer] : host->peers) LimitResendWait(*peer);
    for (ENetEvent event; enet_time_get() - start < longest && enet_host_service(host->enet, &event, 0) > 0;) {
        auto id = reinterpret_cast<std::intptr_t>(event.peer->data);
        if (event.type == ENET_EVENT_TYPE_CONNECT) {
            int made = core.Connect();
            event.peer->data = reinterpret_cast<void*>(std::intptr_t(made));
            host->peers[made] = event.peer;
            enet_peer_timeout(event.peer, 0, roomwire::transportTimeoutMilliseconds,
                              roomwire::transportTimeoutMilliseconds);
            // Otherwise, both ends leave out all states for up to five seconds as soon as the connection gets slower.
            enet_peer_throttle_configure(event.peer, ENET_PEER_PACKET_THROTTLE_INTERVAL,
                                         ENET_PEER_PACKET_THROTTLE_ACCELERATION, 0);
        } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
            core.Disconnect(int(id));
            host->peers.erase(int(id));
        } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
            core.Receive(int(id), {reinterpret_cast<char*>(event.packet->data), event.packet->dataLength});
            enet_packet_destroy(event.packet);
        }
    }
    host->DropUnconfirmed();  // only now, as the messages above may have held confirmations
    core.Flush();
    for (; !core.outgoing.empty(); core.outgoing.pop_front()) {
        auto& message = core.outgoing.front();
        auto peer = host->peers.find(message.peer);
        if (peer == host->peers.end()) continue;
        if (message.drop) {
            // Does not first deliver what waits: the player would go on in a room that he is no longer in.
            enet_peer_disconnect(peer->second, 0);
            continue;
        }
        auto* packet =
            enet_packet_create(message.bytes.data(), message.bytes.size(),
                               message.isReliable ? ENET_PACKET_FLAG_RELIABLE : ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT);
        if (enet_peer_send(peer->second, message.isReliable ? 0 : 1, packet) != 0) enet_packet_destroy(packet);
    }
    enet_host_flush(host->enet);
}

namespace {
class LocalLink : public RoomTransport {
public:
    explicit LocalLink(RoomServerCore& core) : core(core), id(core.Connect()) {}
    ~LocalLink() override {
        core.Disconnect(id);
        std::erase_if(core.outgoing, [this](auto& message) { return message.peer == id; });
    }
    Link State() override { return link; }
    void Send(const std::string& bytes, bool) override { core.Receive(id, bytes); }
    bool Receive(std::string& bytes) override {
        core.Flush();
        for (auto message = core.outgoing.begin(); message != core.outgoing.end(); ++message)
            if (message->peer == id) {
                if (message->drop) link = Link::Closed;
                bytes = std::move(message->bytes);
                core.outgoing.erase(message);
                if (link == Link::Closed) return false;
                return true;
            }
        return false;
    }

private:
    RoomServerCore& core;
    int id;
    Link link = Link::Open;
};
}  // namespace

RoomTransportMaker LocalTransportMaker(RoomServerCore& core) {
    return [&core](const std::string&, int) { return std::make_unique<LocalLink>(core); };
}

}  // namespace sandbox
