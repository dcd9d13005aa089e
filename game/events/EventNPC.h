// Somebody who stands in the village while an event wants it, and does what that event says.
#pragma once
#include "game/flow/hub/people/VillagePeople.h"

class EventNPC : public OnClickNPC {
public:
    static inline std::function<void()> onMouseDownEvent;

private:
    void OnPointerClick() override {
        if (onMouseDownEvent) onMouseDownEvent();
    }
};
