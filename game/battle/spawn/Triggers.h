// What keeps a monster on the tile that it walks on, and within walls.
#pragma once
#include "game/core/Game.h"

class EnemyDetectLayer : public Component {  // on the monster's body: tiles roll, and take along who stands on them
public:
    std::string LayerName;
    void OnTriggerEnter(Shape& other) override;
};

class EnemyMovingLimit : public Component {  // of who is fought alone in a dungeon with walls
public:
    float leftLimit = 0, rightLimit = 0;
    void OnLateFrame() override;
};
