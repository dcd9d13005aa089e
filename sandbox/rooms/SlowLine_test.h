// A phone's line, for tests. It brings the packets of one game to the room service and back: each of them late, and
// some not at all. While it exists, the connections' time is the sum of the frames, so that each run is the same.
//
//   SlowLine line(servers.rooms);
//   other.SetServer(line.Address());
#pragma once
#include <enet/enet.h>

#include <random>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "sandbox/rooms/RoomServer.h"

namespace sandbox {

class SlowLine {
public:
    explicit SlowLine(RoomServer& service) {
        std::string address = service.Address();
        service.core.clock = engine::Time::RealSecondsSinceStart;
        for (auto& end : ends) {
            enet_address_set_host_ip(&end.peer, "127.0.0.1");
            end.socket = enet_socket_create(ENET_SOCKET_TYPE_DATAGRAM);
            enet_socket_set_option(end.socket, ENET_SOCKOPT_NONBLOCK, 1);
            enet_socket_bind(end.socket, &end.peer);  // to any free port
        }
        ends[Service].peer.port = enet_uint16(std::stoi(address.substr(address.find(':') + 1)));
    }
    SlowLine(const SlowLine&) = delete;
    ~SlowLine() {
        engine::Loop::Off(hook);
        for (auto& end : ends) enet_socket_destroy(end.socket);
    }
    std::string Address() const {
        ENetAddress own{};
        enet_socket_get_address(ends[Game].socket, &own);
        return "127.0.0.1:" + std::to_string(own.port);
    }
    enum End { Game, Service };
    bool isCut[2] = {};  // by the end that sends
    unsigned lostPercent = 3;

private:
    void Carry() {
        double now = start + engine::Time::RealSecondsSinceStart() * 1000;
        enet_time_set(enet_uint32(now));
        for (int from : {Game, Service}) {
            char bytes[4096];
            ENetBuffer buffer{bytes, sizeof bytes};
            ENetAddress sender;
            for (int size; (size = enet_socket_receive(ends[from].socket, &sender, &buffer, 1)) > 0;) {
                if (from == Game) ends[Game].peer = sender;
                if (!isCut[from] && random() % 100 >= lostPercent)
                    ends[from].underway.emplace_back(now + shortest + random() % (longest - shortest),
                                                     std::string(bytes, std::size_t(size)));
            }
            auto& underway = ends[from].underway;
            for (; !underway.empty() && underway.front().first <= now; underway.pop_front()) {
                std::string& packet = underway.front().second;
                ENetBuffer out{packet.data(), packet.size()};
                enet_socket_send(ends[1 - from].socket, &ends[1 - from].peer, &out, 1);
            }
        }
    }
    static constexpr unsigned shortest = 40, longest = 150;  // milliseconds
    struct {
        ENetSocket socket;
        ENetAddress peer{};
        std::deque<std::pair<double, std::string>> underway;  // each with the time when it arrives
    } ends[2];
    std::mt19937 random{3};
    double start = enet_time_get() - engine::Time::RealSecondsSinceStart() * 1000;
    int hook = engine::Loop::On(engine::Loop::Phase::Receive, [this] { Carry(); });
};

}  // namespace sandbox
