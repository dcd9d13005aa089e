// Where a figure strikes: during parts of some animations a shape is switched on and held in place.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"

namespace engine {

struct HitWindow {
    std::string animation;   // part of its name
    float from = 0, to = 1;  // parts of its length
    Vec2 at;                 // ahead of the figure, or of the bone, and up
    std::string bone;
};

class HitBoxTrack : public Component {
public:
    Ref<Shape> box;
    Ref<SkeletonAnimation> figure;  // on this node or above, if none is named
    List<HitWindow> windows;
    void OnFixedStep() override;

private:
    int CurrentWindowIndex();  // which window is open now, or was since the last look; below 0: none
    int open = -1, currentWindowIndex = -1;
    std::int64_t looked = -1;  // in which frame
    const void* lastAnimation = nullptr;
    float seen = 0;  // the part of it that had gone by
};

}  // namespace engine
