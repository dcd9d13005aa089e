// Lets the first finger drag what it touches in the world.
#pragma once
#include "game/core/Game.h"

class PartyTouchManager : public Component {
public:
    void OnFrame() override;

private:
    Ref<Node> gObj;
    Vec3 m0;  // the way from the finger to the object
};
