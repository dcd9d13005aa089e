// Names of a figure's animations by their kind, as its .ui template sets them.
#pragma once
#include "game/core/Game.h"

enum class HAnimationState {
    A_Idle,
    A_Idle_2,
    A_Attack,
    A_Attack_2,
    A_Skill,
    A_Hit,
    A_Hit_2,
    A_Hit_3,
    A_Dying,
    A_Walking,
    A_Running,
    A_Pause,
    A_Empty,
    A_Skill_2
};

class CompanionAnimations : public Component {
public:
    Ref<SkeletonAnimation> skeletonAnimation;
    std::string A_Idle, A_Idle_2, A_Attack, A_Attack_2, A_Skill, A_Skill_2, A_Hit, A_Hit_2, A_Hit_3, A_Dying, A_Walking,
        A_Running, A_Pause, A_Empty;

    virtual std::string GetAnimationString(HAnimationState animationState) const;
};

class HSkeletonController : public CompanionAnimations {
public:
    Ref<SkeletonAnimation> Figure();  // `skeletonAnimation`, or else the one on the same node
    bool SetAnimation(int trackIndex, HAnimationState animationState, bool loop, float mixDuration = 0);
};
