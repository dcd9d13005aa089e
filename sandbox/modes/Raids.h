// Boss raids: who is in which room and wears what, what the room's master tells of the boss, and the boxes at the end.
// A boss lives on when everybody has left, and also when this world is started anew.
#pragma once
#include <set>

#include "sandbox/Sandbox.h"

namespace sandbox {

struct RaidPlace {  // in a ranking
    std::string name, guild;
    double deal = 0;
    std::string box;  // its picture; none: nothing
};
struct RaidRoom {            // by its name
    int state = 0;           // 0: he fights; 1: he has fallen; -1: his hour was over first
    std::int64_t until = 0;  // by the clock on the wall: the end of that hour, or of his rest; 0: nobody has come yet
    double health = -1;      // less than 0: all of it
    std::vector<std::string> came;  // by "BOSSRAID_USERIN"
    std::vector<RaidPlace> places;  // the best first, once it is over
};

class Raids {
public:
    static inline int lasts = 3600, restSeconds = 600;  // seconds
    explicit Raids(EventServer& server);
    static Raids& Of(EventServer& server) { return server.FeatureData<Raids>(); }

    void Dress(EventGuest& guest, Json look);  // and tells all in its room
    void Leave(int guest);
    int Enter(const EventGuest& guest, const std::string& room);  // 1, or why not
    Json List();
    Json Result(const std::string& room);
    void End(const std::string& room, bool won);
    void Poll();

private:
    RaidRoom SavedRoom(const std::string& room);  // as it was written last
    RaidRoom Now(const std::string& room);
    bool IsResting(const std::string& room, const RaidRoom& raid) const;
    void Begin(const std::string& room, engine::Props& props);
    void SaveRoomState(const std::string& room);
    void Pay(RaidRoom& raid, const std::string& room, bool byGuild, bool all);
    EventServer& server;
    std::map<std::string, std::map<int, Json>> looks;  // by room and guest
    std::set<std::string> unsavedRooms;                // rooms whose last words could not be written
    std::int64_t looked = 0;
};

}  // namespace sandbox
