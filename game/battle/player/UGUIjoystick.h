// The stick on the screen. Arrow keys push it too.
#pragma once
#include "engine/ui/Control.h"
#include "game/core/Game.h"

class UGUIjoystick : public Control {
public:
    enum class EDirection { None, Up, Down, Left, Right, RightUp, RightDown, LeftUp, LeftDown };

    Ref<Node> joystick, Stick;  // the pad, and the knob on it
    Vec2 InputVector;
    bool m_bDisble = false;  // a panel keeps the stick hidden

    static Ref<UGUIjoystick> Get() { return instance; }
    static void Disable() { Switch(false); }
    static void Enable() { Switch(true); }

    bool isLeft() const { return InputVector.x < -.5f; }
    bool isRight() const { return InputVector.x > .5f; }
    EDirection eDirection() const;
    bool Look(EDirection direction) const;

    int HandledEvents() const override { return Down | Up | Drag; }
    void OnDown(Pointer& pointer) override { OnDrag(pointer); }
    void OnDrag(Pointer& pointer) override;
    void OnUp(Pointer&) override { Push({}); }
    void OnDragEnd(Pointer&) override { Push({}); }
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnEnabled() override { appears = true; }
    void OnFrame() override;
    void OnDisabled() override {
        if (Stick) Push({});  // else the character would run on without a finger
    }

private:
    static void Switch(bool on);
    void Push(Vec2 knob);
    static inline Ref<UGUIjoystick> instance;
    bool isArena = false, isPushedByKeys = false, appears = false;
    float upAndDownBoundary = .7f;
};
