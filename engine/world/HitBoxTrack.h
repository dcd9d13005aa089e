// Places the hit box of a figure: during parts of some animations its shape is switched on and held at the figure or a
// bone.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"

namespace engine {

struct HitWindow {
    std::string animation;   // text that the animation's name must contain
    float from = 0, to = 1;  // fractions of the animation's length
    Vec2 at;                 // place relative to the figure, or to `bone`: x ahead, y up
    std::string bone;
};

class HitBoxTrack : public Component {
public:
    Ref<Shape> box;
    Ref<SkeletonAnimation> figure;  // on this node or above, if none is named
    List<HitWindow> windows;
    void OnFixedStep() override;

private:
    int CurrentHitWindowIndex();  // index of the window that is open now, or was since the last call; -1: none
    int open = -1, currentHitWindowIndex = -1;
    std::int64_t looked = -1;  // the frame of the last call
    const void* lastAnimation = nullptr;
    float seen = 0;  // fraction of `lastAnimation` that was over at the last call
};

}  // namespace engine
