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
    static constexpr int noWindow = -1;
    int FindDueWindow();  // index of the window that is open now, or was since the last call
    // The same for an animation that has moved on from one fraction of its length to another.
    int FindOpenWindow(const std::string& animation, float before, float now) const;
    void MoveBoxOutOfReach();
    void SwitchBoxOff();
    void HoldBoxAt(const HitWindow& window);
    int dueWindow = noWindow;     // what it has found in this frame
    int shownWindow = noWindow;   // the window for which the box is switched on
    std::int64_t lastFrame = -1;  // the frame of the last fixed step
    const void* lastAnimation = nullptr;
    float lastPart = 0;  // fraction of `lastAnimation` that was over at the last call of FindDueWindow
};

}  // namespace engine
