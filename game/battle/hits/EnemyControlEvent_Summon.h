// A small creature that a boss has called: whoever touches it sets it off, and it is gone.
#pragma once
#include "game/core/Game.h"

class EnemyControlEvent_Summon : public Component {  // beside the creature's `EnemyControlEvent`
public:
    void OnTriggerEnter(Shape& other) override;

private:
    Task CompleteSkillAnim();
};
