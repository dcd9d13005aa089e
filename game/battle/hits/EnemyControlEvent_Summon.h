// On the ants that a boss summons: an ant bursts and disappears when it touches a player or companion.
#pragma once
#include "game/core/Game.h"

class EnemyControlEvent_Summon : public Component {  // on the same node as the ant's `EnemyControlEvent`
public:
    void OnTriggerEnter(Shape& other) override;

private:
    Task CompleteSkillAnim();
};
