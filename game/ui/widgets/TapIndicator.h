// A ring where the screen is touched; `use TapRing` puts it over a scene.
#pragma once
#include "game/core/Game.h"

class TapIndicator : public Component {
public:
    Ref<Node> ring;
    void OnFrame() override;
};
