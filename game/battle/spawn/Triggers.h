// What on the field calls the next wave, and what keeps a monster on the tile that it walks on.
#pragma once
#include "game/core/Game.h"

class EnemyIndicatorSpawner : public Component {  // touched by the own character: the next wave comes
public:
    Ref<Node> minimapImage;
    void OnTriggerEnter(Shape& other) override;

private:
    Task IndicatorAction();
    bool called = false;
};

class EnemyDetectLayer : public Component {  // on the monster's body: tiles roll, and take along who stands on them
public:
    std::string LayerName;
    void OnTriggerEnter(Shape& other) override;
};

class EnemyDetectNearCamera : public Component {};

class EnemyMovingLimit : public Component {  // of who is fought alone in a dungeon with walls
public:
    float leftLimit = 0, rightLimit = 0;
    void OnLate() override;
};
