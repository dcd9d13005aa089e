// Keeps other players' characters for the next who come, in place of making them anew: in raid, tower and temple, where
// players come and go.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class PhotonObjectPool : public RoomObjectPool {
public:
    Ref<Node> Instantiate(const std::string& pattern, Vec3 position, Quat rotation, const Values& data) override;
    void Destroy(Ref<Node> node) override;

private:
    struct PooledObject {
        std::string pattern;
        Ref<Node> node;
        Vec3 scale;  // as made
        bool free = false;
    };
    std::vector<PooledObject> all;
};
