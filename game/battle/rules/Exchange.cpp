#include "game/battle/rules/Exchange.h"

#include <limits>

#include "engine/core/Time.h"
#include "game/battle/rules/Here.h"

void Told::Begin(Component& self) {
    view = self.node->Get<NetworkView>();
    if (view && !view->observed.Contains(&self)) view->observed.Add(&self);
}

bool Told::Mine() const { return !view || (view->owner ? view->IsMine() : Here::IsRoomMaster()); }

void Told::WriteStream(Values& values) {
    Exchange writes(values);
    State(writes);
}
void Told::ReadStream(StreamReader& reader) {
    Exchange reads(reader);
    State(reads);
}

void Way::To(Vec3 place, Vec3 from) {
    // In slow motion there are few fixed steps in a second, and each would be a leap.
    float steps = std::max(1.f, Time::scale) * RoomClient::glideSeconds / Time::fixedStepSeconds;
    step = isUnderWay ? Distance(place, from) / steps : std::numeric_limits<float>::max();
    goal = place;
    known = true;

    // After an interrupted line the place can be far away. The object runs there, so that players see where it goes.
    constexpr double silence = 1;
    constexpr float leap = 2, secondsToReturn = 1.2f;
    const double now = Time::RealSecondsSinceStart();
    if (isUnderWay && now - lastTime > silence && Distance(place, from) > leap)
        stepsToReturn = int(secondsToReturn / Time::fixedStepSeconds);
    lastTime = now;
}

void Way::PlaceAtOnce(Node& node, Vec3 place) {
    goal = place;
    step = 0;
    stepsToReturn = 0;
    lastTime = Time::RealSecondsSinceStart();
    known = isUnderWay = true;
    node.SetLocalPosition(place);
}

void Way::GoOnAfterNewTile(Node& node) {
    constexpr float farthest = 31;  // the width of a tile: nobody walks so far between two states
    if (isUnderWay && Distance(goal, node.LocalPosition()) < farthest)
        To(goal, node.LocalPosition());
    else
        PlaceAtOnce(node, goal);
}

Vec3 Way::Next(Vec3 from) {
    isUnderWay = known;
    if (!known) return from;
    if (stepsToReturn == 0) return MoveTowards(from, goal, step);
    const float part = 1 / float(stepsToReturn);
    stepsToReturn--;
    return Lerp(from, goal, part);
}
