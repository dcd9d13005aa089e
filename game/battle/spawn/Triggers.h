// Keeps a monster on the tile that it walks on, and between walls.
#pragma once
#include "game/core/Game.h"

class EnemyDetectLayer : public Component {  // on the monster's body; attaches the monster to the tile that it steps on
public:
    std::string LayerName;
    void OnTriggerEnter(Shape& other) override;
};

class EnemyMovingLimit : public Component {  // keeps a monster of a dungeon between its walls
public:
    float leftLimit = 0, rightLimit = 0;
    void OnLateFrame() override;
};
