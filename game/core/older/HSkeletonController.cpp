#include "game/core/older/HSkeletonController.h"

#include "engine/skeleton/SkeletonAnimation.h"

FIELDS(CompanionAnimations, Component, skeletonAnimation, A_Idle, A_Idle_2, A_Attack, A_Attack_2, A_Skill, A_Skill_2,
       A_Hit, A_Hit_2, A_Hit_3, A_Dying, A_Walking, A_Running, A_Pause, A_Empty)
FIELDS(HSkeletonController, CompanionAnimations)

std::string CompanionAnimations::GetAnimationString(HAnimationState animationState) const {
    const std::string* names[] = {&A_Idle,  &A_Idle_2, &A_Attack,  &A_Attack_2, &A_Skill, &A_Hit,   &A_Hit_2,
                                  &A_Hit_3, &A_Dying,  &A_Walking, &A_Running,  &A_Pause, &A_Empty, &A_Skill_2};
    auto kind = std::size_t(animationState);
    return kind < std::size(names) ? *names[kind] : "";
}

Ref<SkeletonAnimation> HSkeletonController::Figure() {
    if (!skeletonAnimation) skeletonAnimation = node->Get<SkeletonAnimation>();
    return skeletonAnimation;
}

bool HSkeletonController::SetAnimation(int trackIndex, HAnimationState animationState, bool loop, float mixDuration) {
    std::string motion = GetAnimationString(animationState);
    if (motion.empty() || !Figure() || !skeletonAnimation->State()) return false;
    skeletonAnimation->State()->Set(trackIndex, motion, loop, mixDuration);
    return true;
}
