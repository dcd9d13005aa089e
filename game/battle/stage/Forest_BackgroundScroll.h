// Puts the pictures of the chosen map's landscape onto the rows of tiles.
#pragma once
#include "game/core/Game.h"

class Forest_BackgroundScroll : public Component {
public:
    void OnFirstFrame() override;
};
