// Dresses the rows of tiles in the land of the chosen map.
#pragma once
#include "game/core/Game.h"

class Forest_BackgroundScroll : public Component {
public:
    void OnFirstFrame() override;
};
