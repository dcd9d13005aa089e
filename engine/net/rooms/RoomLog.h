// The objects made in a room and the buffered calls on them, in order. The service sends it to players who join later;
// a game replays it for copies that were destroyed with a scene.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

class RoomLog {
public:
    struct Entry {
        int actor = 0;              // who made the object or sent the call
        int view = 0, idCount = 1;  // an object has ids from `view` on
        bool isObject = false, belongsToRoom = false;
        bool excludesSender = false;  // a call that does not run in its sender's game
        std::string call, bytes;
        bool ContainsId(int id) const { return id >= view && std::int64_t(id) - view < idCount; }
    };
    std::vector<Entry> entries;

    const Entry* FindObject(int id) const;          // with this id, its root's or a part's
    std::vector<int> Objects(int actor = 0) const;  // root ids of this player's objects; 0: of all objects
    void RemoveObject(int root);                    // removes the object and the calls on it
    void RemovePlayer(int actor);                   // the player's objects; his calls on other objects stay
    // 0 and "" stand for any.
    void RemoveBufferedCalls(int view, const std::string& name, int actor);
};

}  // namespace engine
