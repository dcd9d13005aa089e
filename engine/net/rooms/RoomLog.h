// The objects made in a room and the buffered calls on them, in order. The service sends it to players who join later;
// a client replays it to make copies again that were destroyed with a scene.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

class RoomLog {
public:
    struct Entry {
        int actor = 0;              // who made the object or sent the call
        int view = 0, idCount = 1;  // an object with several parts has an id for each, from `view` on
        bool isObject = false, belongsToRoom = false;
        bool excludesSender = false;  // a call that does not run in its sender's game
        std::string call, bytes;
        bool ContainsId(int id) const { return id >= view && std::int64_t(id) - view < idCount; }
    };
    std::vector<Entry> entries;

    const Entry* FindObject(int id) const;          // `id` can be that of its root or of a part; null if unknown
    std::vector<int> Objects(int actor = 0) const;  // root ids of this player's objects; 0: of all objects
    void RemoveObject(int root);                    // removes the object and the calls on it
    void RemovePlayer(int actor);                   // removes the player's objects; his calls on other objects stay
    // Removes the calls that match all three. A `view` or `actor` of 0 and a `name` of "" match any.
    void RemoveBufferedCalls(int view, const std::string& name, int actor);
};

}  // namespace engine
