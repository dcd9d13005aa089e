// Boss raids as the event server knows them: who is in which room and wears what, and when it is over.
#pragma once
#include "sandbox/Sandbox.h"

namespace sandbox {

class Raids {
public:
    static inline double lasts = 3600;  // seconds, from the first player on
    explicit Raids(EventServer& server) : server(server) {}
    static Raids& Of(EventServer& server) { return server.Memory<Raids>(); }

    void Dress(EventGuest& guest, Json look);  // and tells all in its room
    void Leave(int guest);
    void End(const std::string& room, bool won);
    void Poll();

private:
    struct Raid {
        double began = 0;
        std::map<int, Json> looks;  // by guest
    };
    void Tell(const Raid& raid, std::string_view event, const Json& data);
    EventServer& server;
    std::map<std::string, Raid> raids;  // by room
};

}  // namespace sandbox
