#include "engine/net/rooms/NetworkTransform.h"

#include "engine/core/Time.h"

namespace engine {

FIELDS(NetworkTransform, Component, farthest)

void NetworkTransform::OnInstantiated(NetworkView& made) {
    view = &made;
    hasGoal = false;
    if (!made.observed.Contains(this)) made.observed.Add(this);
}

void NetworkTransform::ReadStream(StreamReader& reader) {
    goal = reader.Next<Vec3>();
    float distance = Distance(goal, node->Position());
    if (!hasGoal || distance > farthest) node->SetPosition(goal);
    speed = distance / RoomClient::glideSeconds;
    hasGoal = true;
}

void NetworkTransform::OnFrame() {
    if (!hasGoal || !view || view->IsMine()) return;
    node->SetPosition(MoveTowards(node->Position(), goal, speed * Time::delta));
}

}  // namespace engine
