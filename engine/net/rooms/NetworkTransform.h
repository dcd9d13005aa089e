// Sends the position of its object to the other players, whose copies of the object glide there. It is for objects
// whose position no other component sends.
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
