#include "game/modes/arena/field/AIController.h"

#include "game/modes/arena/field/AIControlEvent_Arena.h"

FIELDS(AIController, Component, isUseSkill)
FIELDS(AnimationConfigAi, Component)

void AIController::OnAttackClick() {
    auto fighter = node->Get<AIControlEvent_Arena>();
    if (fighter && !isUseSkill) fighter->m_status = AIControlEvent_Arena::Status::Attack;
}

void AIController::DoSkill(const std::string& skillName, int) {
    auto fighter = node->Get<AIControlEvent_Arena>();
    if (!fighter || isUseSkill) return;
    if (float seconds = fighter->DoSkill(skillName)) StartTask(SkillTimer(seconds));
}
Task AIController::SkillTimer(float seconds) {
    isUseSkill = true;
    co_await Seconds(seconds);
    isUseSkill = false;
}
