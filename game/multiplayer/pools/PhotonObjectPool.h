// Keeps the characters of players who have left, and reuses them for players who join. Used in the temple.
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
        Vec3 scale;  // its original size
        bool free = false;
    };
    std::vector<PooledObject> all;
};
