// The base of everything that reacts to touches.
#pragma once
#include "engine/core/Action.h"
#include "engine/core/Node.h"

namespace engine {

struct Pointer {
    int finger = 0;
    Vec2 screen, start, delta;  // in screen units
    Ref<Node> pressed;          // the widget that was under the finger when it went down
    Ref<Node> dragged;
};

class Control : public Component {
public:
    enum Kind { Down = 1, Up = 2, Click = 4, Exit = 8, Drag = 16, Drop = 32 };
    // The events that this control takes. An event goes to the nearest node upwards with a control that takes it, and
    // there to all such controls.
    virtual int HandledEvents() const = 0;
    virtual void OnDown(Pointer& pointer) {}
    virtual void OnUp(Pointer& pointer) {}
    virtual void OnClick(Pointer& pointer) {}
    // The finger moved off it, or was lifted. When lifted, this comes after the other events.
    virtual void OnExit(Pointer& pointer) {}
    virtual void OnDragBegin(Pointer& pointer) {}
    virtual void OnDrag(Pointer& pointer) {}
    virtual void OnDragEnd(Pointer& pointer) {}
    virtual void OnDrop(Pointer& pointer) {}  // a dragged widget was released over this one

    Vec2 ToLocal(Vec2 screen) const;  // turns screen units into this node's own
};

}  // namespace engine
