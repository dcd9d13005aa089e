// Shows a part of content that is larger than the view.
#pragma once
#include "engine/ui/Control.h"

namespace engine {

class ScrollView : public Control {
public:
    Ref<Node> content, viewport;  // the viewport is this node itself if none is named
    bool horizontal = false, vertical = true, inertia = true;
    float elasticity = .1f;  // seconds in which it springs back when pulled past an end; 0: it cannot be pulled past
    Ref<Node> bar;           // scroll bar: its first child shows where the view stands
    Ref<Node> more;          // a sign that is shown while the content goes on below the view
    Event<> onDragBegin, onDragEnd;

    Ref<Node> Viewport() { return viewport ? viewport : node; }
    Vec2 NormalizedPosition() const;  // 0,0 is the lower left end of the content
    void SetNormalizedPosition(Vec2 position);
    // how far it is pulled now past its end, right or below; less than 0: past its start
    Vec2 DistancePulledPastEnd() const;

    static bool StopScrolling(Ref<Node> touched);  // stops the lists that roll under a finger; true if there was one

    int HandledEvents() const override { return Drag; }
    void OnDragBegin(Pointer&) override;
    void OnDrag(Pointer& pointer) override;
    void OnDragEnd(Pointer&) override;
    void OnLateFrame() override;

private:
    Vec2 Room() const;        // how far the content reaches beyond the view
    Vec2 Overscroll() const;  // how far the content is pulled past its nearest end
    void Clamp();
    void MeasureDragSpeed();
    void ApplyInertiaOrSpringBack();  // once the finger has left it
    Vec2 speed;                       // units a second
    Vec2 moved;                       // how far the finger has moved it since the last frame, in units
    bool dragging = false;
};

}  // namespace engine
