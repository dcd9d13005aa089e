// Keeps other players' objects of a room for the next ones of their kind, in place of making them anew.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class PhotonObjectPool : public RoomPool {
public:
    enum Keeps { Players, Everything };  // raid and tower, or a stage
    explicit PhotonObjectPool(Keeps keeps) : keeps(keeps) {}

    Ref<Node> Instantiate(const std::string& pattern, Vec3 position, Quat rotation, const Values& data) override;
    void Destroy(Ref<Node> node) override;

private:
    struct Kept {
        std::string pattern;
        Ref<Node> node;
        Vec3 scale;  // as made
        bool free = false;
    };
    Keeps keeps;
    std::vector<Kept> all;
};
