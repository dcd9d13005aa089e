// Where a figure strikes: during parts of some animations a shape is switched on and held in place.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"

namespace engine {

struct HitWindow {
    std::string animation;   // part of its name
    float from = 0, to = 1;  // parts of its length
    Vec2 at;                 // from the figure, or from the bone; mirrored with the figure
    std::string bone;
};

class HitBoxTrack : public Component {
public:
    Ref<Shape> box;
    Ref<SkeletonAnimation> figure;  // on this node if none is named
    List<HitWindow> windows;
    void OnFixed() override;

private:
    int leaving = 0;  // steps until the box is switched off, out of reach, so that an exit is sent
};

}  // namespace engine
