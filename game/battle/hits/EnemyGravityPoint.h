// Pulls the player towards a point while a raid boss's skill goes on.
#pragma once
#include "game/core/Game.h"

class EnemyGravityPoint : public Component {
public:
    float power = 1;          // units a second
    bool isBossRaid = false;  // pulls to the point, as raids have two axes; else only up or down to its height
    bool isActive = false;
    Vec3 originPos;

    void SetPointActive(Vec3 pos, bool on) { originPos = pos, isActive = on; }
    void OnDisabled() override { isActive = false; }
    void OnTriggerStay(Shape& other) override;
};
