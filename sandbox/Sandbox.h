// The local world: game server, content server, event server and room service, all polled from one thread.
#pragma once
#include <memory>
#include <string>

#include "sandbox/ContentServer.h"
#include "sandbox/GameServer.h"
#include "sandbox/Store.h"
#include "sandbox/Web.h"
#include "sandbox/events/EventServer.h"
#include "sandbox/rooms/RoomServer.h"

namespace sandbox {

class Sandbox {
public:
    ~Sandbox() { events.guests.clear(); }  // their connections must close before `web` does
    // With the folder "", the world is kept in memory only. Port 0 means any free port.
    explicit Sandbox(const std::string& folder, int webPort = 0, int roomPort = 0);
    void Poll(int waitMilliseconds = 0);
    std::string WebAddress() const { return "127.0.0.1:" + std::to_string(web.Port()); }

    Store store;
    GameServer game{*this};
    EventServer events{*this};
    ContentServer content;
    RoomServer rooms;
    Web web;
};

}  // namespace sandbox
