// Tells the others where its object stands, for one whose other components don't; their copies glide there.
#pragma once
#include "engine/net/rooms/RoomClient.h"

namespace engine {

class NetworkTransform : public Component, public Networked {
public:
    float farthest = 5;  // a copy that is farther off jumps

    void OnInstantiated(NetworkView& view) override;
    void WriteStream(Values& values) override { values = {node->Position()}; }
    void ReadStream(StreamReader& reader) override;
    void OnFrame() override;

private:
    Ref<NetworkView> view;
    Vec3 goal;
    float speed = 0;
    bool hasGoal = false;
};

}  // namespace engine
