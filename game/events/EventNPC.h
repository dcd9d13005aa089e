// A character who stands in the village while an event needs him. A tap on him runs `onMouseDownEvent`.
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
