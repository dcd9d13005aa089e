// Sends the position of its object to the other players, whose copies glide there. For objects of which no other
// component does.
#pragma once
#include "engine/net/rooms/RoomClient.h"

namespace engine {

class NetworkTransform : public Component, public NetworkedComponent {
public:
    float farthest = 5;  // a copy that is further from its goal jumps there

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
