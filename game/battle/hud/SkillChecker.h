// Around skills: what is said when one is not ready yet, and what lets the next one hurt.
#pragma once
#include "game/core/Game.h"

class SkillChecker : public Component {  // on the cover of a skill that waits
public:
    Ref<Image> normal;  // its picture; beside the cover if none is named
    void OnClick();
};

class SkillColliderTrigger : public Component {  // whenever a skill's box comes in, it may hurt all monsters again
public:
    static inline Ref<SkillColliderTrigger> skillColliderTrigger;
    void FindAllEnemySeenInCamera();
    void OnCreated() override { skillColliderTrigger = this; }
    void OnTriggerEnter(Shape& other) override;
};
