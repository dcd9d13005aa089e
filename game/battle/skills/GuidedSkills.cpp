#include "game/battle/skills/GuidedSkills.h"

#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/state/Tutorial.h"
#include "game/ui/UIScreenManager.h"

struct Lesson {
    float damage, cooldown;
    int mana;
};
constexpr Lesson lessons[] = {{.52f, 14, 14}, {.56f, 14, 19}, {.62f, 14, 26}};  // by level
constexpr int knownSkill = 1, taughtSkill = 2;

static void Teach(SkillsItem& skill, int level) {
    auto &now = lessons[level], &next = lessons[level + 1];
    skill.skillLevel = level, skill.nextSkillLevel = level + 1, skill.skillRequiredSP = 1;
    skill.currentSkillDamageMultiplier = now.damage, skill.nextSkillDamageMultiplier = next.damage;
    skill.currentSkillCooldown = now.cooldown, skill.nextSkillCooldown = next.cooldown;
    skill.currentSkillMPCost = now.mana, skill.nextSkillMPCost = next.mana;
    skill.currentSkillLastHitDamageMultiplier = skill.nextSkillLastHitDamageMultiplier = 0;
    skill.skillStatus = level ? SkillsItem::SkillStatus::UNEQUIPPED : SkillsItem::SkillStatus::LOCKED;
}

void GuidedSkills::Begin() {
    auto& skills = SkillsDataHandler::Instance();
    auto known = skills.Find(knownSkill), taught = skills.Find(taughtSkill);
    if (!known || !taught || taught->skillLevel) return;
    known->skillLevel = known->skillRequiredSP = 1;
    Teach(*taught, 0);
    UIScreenManager::Redraw();
}

void GuidedSkills::Learn(SkillsItem& skill) {
    Teach(skill, 1);
    PointAt("SkillTutorialFifthPosition");
    UIScreenManager::Redraw();
}

void GuidedSkills::PointAt(const char* step) {
    if (!GameInformation::IsSkillTutorialDone) UIScreenManager::Instance()->Tell("HandTutorialPanel", step);
}

void GuidedSkills::GoOn() {
    auto screens = UIScreenManager::Instance();
    auto hand = screens->GetActiveScreen("HandTutorialPanel");
    if (!hand) return;
    hand->OnBack();
    screens->Show("TutorialPanel");
}
