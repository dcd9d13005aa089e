// Attaches a player's character or companion to the tile of ground that it has stepped on.
#pragma once
#include "game/core/Game.h"

class PlayerDetectLayer : public Component {
public:
    std::string LayerName;
    void OnTriggerEnter(Shape& other) override;
};
