// The base of everything that reacts to touches.
#pragma once
#include "engine/core/Action.h"
#include "engine/core/Node.h"

namespace engine {

struct Pointer {
    int finger = 0;
    Vec2 screen, start, delta;  // in screen units
    Ref<Node> pressed;          // where it went down
    Ref<Node> dragged;
};

class Control : public Component {
public:
    enum Kind { Down = 1, Up = 2, Click = 4, Exit = 8, Drag = 16, Drop = 32 };
    // The kinds that end at this node, for all its controls; others go on to what lies above.
    virtual int HandledEvents() const = 0;
    virtual void OnDown(Pointer& pointer) {}
    virtual void OnUp(Pointer& pointer) {}
    virtual void OnClick(Pointer& pointer) {}
    virtual void OnExit(Pointer& pointer) {}  // moved off it, or lifted after the rest
    virtual void OnDragBegin(Pointer& pointer) {}
    virtual void OnDrag(Pointer& pointer) {}
    virtual void OnDragEnd(Pointer& pointer) {}
    virtual void OnDrop(Pointer& pointer) {}  // something dragged was let go over this

    Vec2 ToLocal(Vec2 screen) const;  // screen units to own ones
};

}  // namespace engine
