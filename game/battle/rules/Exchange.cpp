#include "game/battle/rules/Exchange.h"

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

// Fixed steps in so many real seconds. In slow motion there are few, and each would be a leap.
static int StepsIn(float seconds) { return RoundToInt(std::max(1.f, Time::scale) * seconds / Time::fixedStepSeconds); }

void Way::To(Vec3 place) {
    // After an interrupted line the place can be far away. The object runs there, so that players see where it goes.
    constexpr double silence = 1;
    constexpr float secondsToReturn = 1.2f;
    const double now = Time::RealSecondsSinceStart();
    const bool returns = now - lastTime > silence;
    lastTime = now;
    goal = place;
    const bool isFirstPlace = stepsLeft == 0;  // it is reached at once
    if (isFirstPlace) return;
    stepsLeft = std::max(stepsLeft, StepsIn(returns ? secondsToReturn : RoomClient::glideSeconds));
}

void Way::PlaceAtOnce(Node& node, Vec3 place) {
    goal = place;
    stepsLeft = 1;
    lastTime = Time::RealSecondsSinceStart();
    node.SetLocalPosition(place);
}

void Way::GoOnAfterNewTile(Node& node) {
    constexpr float farthest = 31;  // the width of a tile: nobody walks so far between two states
    if (goal && Distance(*goal, node.LocalPosition()) >= farthest) PlaceAtOnce(node, *goal);
}

Vec3 Way::Next(Vec3 from) {
    if (!goal) return from;
    const float part = 1 / float(std::max(stepsLeft, 1));
    stepsLeft = std::max(stepsLeft - 1, 1);
    return Lerp(from, *goal, part);
}
