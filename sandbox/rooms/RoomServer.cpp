#include "sandbox/rooms/RoomServer.h"

#include <enet/enet.h>

#include "engine/core/Base.h"
#include "engine/net/rooms/Resend.h"
#include "sandbox/rooms/StandingRooms.h"

namespace sandbox {

using namespace engine;

struct RoomServer::Host {
    ENetHost* enet = nullptr;
    std::map<int, ENetPeer*> peers;  // by their ids in the core
    // peers that have not confirmed their connection yet, and since when
    std::map<ENetPeer*, enet_uint32> unconfirmedSince;
    enet_uint32 lastCheckTime = 0;

    // Disconnects peers that do not confirm their connection within a second. A request to connect can come from a
    // forged address; a confirmation can't.
    void DropUnconfirmed() {
        constexpr enet_uint32 longestWait = 1000;
        constexpr enet_uint32 pauseBetweenChecks = 100;  // there can be thousands of peers
        const enet_uint32 now = enet_time_get();
        if (now - lastCheckTime < pauseBetweenChecks) return;
        lastCheckTime = now;
        for (std::size_t i = 0; i < enet->peerCount; i++) {
            ENetPeer* peer = &enet->peers[i];
            if (peer->state != ENET_PEER_STATE_ACKNOWLEDGING_CONNECT) {
                unconfirmedSince.erase(peer);
                continue;
            }
            const enet_uint32 since = unconfirmedSince.try_emplace(peer, now).first->second;
            if (now - since > longestWait) enet_peer_reset(peer);
        }
    }

    void Handle(const ENetEvent& event, RoomServerCore& core) {
        const int id = int(reinterpret_cast<std::intptr_t>(event.peer->data));  // set when the peer connects
        if (event.type == ENET_EVENT_TYPE_CONNECT)
            Welcome(*event.peer, core.Connect());
        else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
            core.Disconnect(id);
            peers.erase(id);
        } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
            core.Receive(id, {reinterpret_cast<char*>(event.packet->data), event.packet->dataLength});
            enet_packet_destroy(event.packet);
        }
    }

    void Welcome(ENetPeer& peer, int id) {
        peer.data = reinterpret_cast<void*>(std::intptr_t(id));
        peers[id] = &peer;
        enet_peer_timeout(&peer, 0, roomwire::transportTimeoutMilliseconds, roomwire::transportTimeoutMilliseconds);
        // Otherwise, both ends leave out all states for up to five seconds as soon as the connection gets slower.
        constexpr enet_uint32 deceleration = 0;
        enet_peer_throttle_configure(&peer, ENET_PEER_PACKET_THROTTLE_INTERVAL, ENET_PEER_PACKET_THROTTLE_ACCELERATION,
                                     deceleration);
    }

    void Send(const RoomServerCore::OutgoingMessage& message) {
        auto peer = peers.find(message.peer);
        if (peer == peers.end()) return;
        // Does not first deliver what waits: the player would go on in a room that he is no longer in.
        if (message.drop) return enet_peer_disconnect(peer->second, 0);
        auto* packet =
            enet_packet_create(message.bytes.data(), message.bytes.size(),
                               message.isReliable ? ENET_PACKET_FLAG_RELIABLE : ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT);
        const enet_uint8 channel = message.isReliable ? ReliableChannel : StateChannel;
        if (enet_peer_send(peer->second, channel, packet) != 0) enet_packet_destroy(packet);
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
    host->enet = ready ? enet_host_create(&address, places, RoomChannelCount, 0, 0) : nullptr;
    if (!host->enet) Fail("The room service couldn't find a free port.");
    host->enet->checksum = enet_crc32;
    constexpr std::size_t spare = 1024;  // so that the core reports a message that is too long
    host->enet->maximumPacketSize = roomwire::maxMessageBytes + spare;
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
    for (ENetEvent event; enet_time_get() - start < longest && enet_host_service(host->enet, &event, 0) > 0;)
        host->Handle(event, core);
    host->DropUnconfirmed();  // only now, as the messages above may have held confirmations
    core.Flush();
    for (; !core.outgoing.empty(); core.outgoing.pop_front()) host->Send(core.outgoing.front());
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
        auto message = std::ranges::find(core.outgoing, id, &RoomServerCore::OutgoingMessage::peer);
        if (message == core.outgoing.end()) return false;
        if (message->drop) link = Link::Closed;
        bytes = std::move(message->bytes);
        core.outgoing.erase(message);
        return link == Link::Open;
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
