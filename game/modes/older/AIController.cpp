#include "game/modes/older/AIController.h"

#include "game/modes/arena/field/AIControlEvent_Arena.h"
#include "game/modes/arena/field/AIPlayerData.h"

using Status = AIControlEvent_Arena::Status;

FIELDS(AIController, Component, isUseSkill)
CALLS(AIController, OnAttackClick, OnSkillSlot1Click, OnSkillSlot2Click, OnSkillSlot3Click, OnSkillSlot4Click)
FIELDS(AnimationConfigAi, Component)

void AIController::OnAttackClick() {
    auto fighter = node->Get<AIControlEvent_Arena>();
    if (fighter && !isUseSkill) fighter->m_status = Status::Attack;
}

void AIController::Press(int slot) {
    auto fighter = node->Get<AIControlEvent_Arena>();
    if (fighter && fighter->aiPlayerData && slot < fighter->aiPlayerData->skills.Count())
        DoSkill(fighter->aiPlayerData->skills[slot].name, slot);
}
void AIController::DoSkill(const std::string& skillName, int) {
    auto fighter = node->Get<AIControlEvent_Arena>();
    if (!fighter || isUseSkill) return;
    if (float seconds = fighter->DoSkill(skillName)) StartTask(SkillTimer(seconds));
}
Task AIController::SkillTimer(float seconds) {
    auto fighter = node->Get<AIControlEvent_Arena>();
    isUseSkill = true;
    fighter->m_status = Status::Hit;  // so that the fighter does nothing by itself meanwhile
    co_await Seconds(seconds);
    isUseSkill = false;
    if (fighter->m_status == Status::Hit) fighter->m_status = Status::Idle;
}
