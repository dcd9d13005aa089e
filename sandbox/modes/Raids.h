// Boss raids: the players in each room and their equipment, the boss's state as the room's master reports it, and the
// boxes that players win. A boss keeps his state when all players leave, and when the servers restart.
#pragma once
#include <set>

#include "sandbox/Sandbox.h"

namespace sandbox {

struct RaidPlace {  // a player's or a guild's place in the ranking
    std::string name, guild;
    double deal = 0;
    std::string box;  // the name of the picture of his box; "": he got none
};
struct RaidRoom {            // stored by the room's name
    int state = 0;           // 0: the boss lives; 1: he was beaten; -1: the time ran out
    std::int64_t until = 0;  // end of the fight or of the boss's rest, in seconds since 1970; 0: nobody has come yet
    double health = -1;      // the boss's health; below 0: full
    std::vector<std::string> came;  // names of the players who have entered the fight
    std::vector<RaidPlace> places;  // the best first, once the fight is over

    bool IsOver() const { return state != 0; }
    bool IsWon() const { return state == 1; }
    bool HasBossFallen() const { return health >= 0 && health < 1; }
};

class Raids {
public:
    static inline int lasts = 3600, bossRestSeconds = 600;  // seconds that a fight lasts, and the boss's rest after it
    explicit Raids(EventServer& server);
    static Raids& Of(EventServer& server) { return server.FeatureData<Raids>(); }

    void Dress(EventGuest& guest, Json look);  // stores his equipment, and sends everybody's to all in his room
    void Leave(int guest);
    int Enter(const EventGuest& guest, const std::string& room);  // returns 1, or the code of the refusal
    Json List();
    Json Result(const std::string& room);
    void End(const std::string& room, bool won);
    void Poll();

private:
    RaidRoom ReadSavedRoom(const std::string& room);  // returns the room as it was stored last
    RaidRoom CurrentRoom(const std::string& room);    // the same, but a new raid once the boss has rested
    bool IsBossResting(const std::string& room, const RaidRoom& raid) const;
    void Begin(const std::string& room, engine::Props& props);
    void SaveRoomState(const std::string& room);
    void GiveBoxes(RaidRoom& raid, const std::string& room);
    EventServer& server;
    std::map<std::string, std::map<int, Json>> equipmentByRoom;  // then by the guest's id
    std::set<std::string> unsavedRooms;                          // rooms whose state could not be stored yet
    std::int64_t lastPollTime = 0;
};

}  // namespace sandbox
