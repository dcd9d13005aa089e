// What has been made and said in a room, in order. The service tells it to whoever comes late; a game tells it to
// itself when copies went with a scene.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

class RoomLog {
public:
    struct Entry {
        int actor = 0;              // who made or said it
        int view = 0, idCount = 1;  // an object has the ids from `view` on
        bool isObject = false, belongsToRoom = false;
        bool excludesSender = false;  // a call that its sender does not take itself
        std::string call, bytes;
        bool ContainsId(int id) const { return id >= view && std::int64_t(id) - view < idCount; }
    };
    std::vector<Entry> entries;

    const Entry* FindObject(int id) const;          // which has this id, be it that of its root or of a part
    std::vector<int> Objects(int actor = 0) const;  // roots of all, or of those that go with this player
    void RemoveObject(int root);                    // with what was said on it
    void RemovePlayer(int actor);                   // its objects; what it said on others stays
    // None or 0 stands for any.
    void RemoveBufferedCalls(int view, const std::string& name, int actor);
};

}  // namespace engine
