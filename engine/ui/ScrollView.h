// A window on content that is larger than it.
#pragma once
#include "engine/ui/Control.h"

namespace engine {

class ScrollView : public Control {
public:
    Ref<Node> content, viewport;  // the viewport is this node itself if none is named
    bool horizontal = false, vertical = true, inertia = true;
    Ref<Node> bar;  // its only child shows where the view stands
    Event<> onDragBegin, onDragEnd;

    Ref<Node> Viewport() { return viewport ? viewport : node; }
    Vec2 NormalizedPosition() const;  // 0,0 is the lower left end of the content
    void SetNormalizedPosition(Vec2 position);

    int Handles() const override { return Drag | Down; }
    void OnDown(Pointer&) override { speed = {}; }
    void OnDragBegin(Pointer&) override;
    void OnDrag(Pointer& pointer) override;
    void OnDragEnd(Pointer&) override;
    void OnLate() override;

private:
    Vec2 Room() const;  // how far the content reaches beyond the view
    void Clamp();
    Vec2 speed;
    bool dragging = false;
};

}  // namespace engine
