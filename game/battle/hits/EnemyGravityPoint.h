// Pulls the player towards a point while a raid boss's skill goes on.
#pragma once
#include "game/core/Game.h"

class EnemyGravityPoint : public Component {
public:
    float power = 1;          // units a second
    bool isBossRaid = false;  // true: pulls to the point; false: only up or down to the point's height
    bool isActive = false;
    Vec3 originPos;

    void SetPointActive(Vec3 pos, bool on) {
        originPos = pos;
        isActive = on;
    }
    void OnDisabled() override { isActive = false; }
    void OnTriggerStay(Shape& other) override;
};
