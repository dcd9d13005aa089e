#include "game/battle/skills/SkillQuestions.h"

#include "engine/data/Format.h"
#include "game/battle/skills/Skill.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(SkillNoticeScreen, ActiveScreen, messageLabel, LevelLabel, yesButton)
CALLS(SkillNoticeScreen, OnYesButtonClick, OnNoButtonClick)
FIELDS(SkillsDiscardScreen, ActiveScreen, messageLabel)
CALLS(SkillsDiscardScreen, OnYesButtonClick, OnNoButtonClick)

void SkillNoticeScreen::Ask(Shared<SkillsItem> asked) {
    skill = asked;
    int level = skill->skillLevel;
    messageLabel->text = Localization::Localize(level ? "Level Up" : "Do you wish to learn the skill");
    std::string name = Localization::Localize(skill->skillName);
    LevelLabel->text =
        level ? name + " " + Format(Localization::Localize("to Level {0}?"), level + 1) : Format("\"{0}\"", name);
    if (!level || GameInformation::buildType() != BuildData::LocateType::Korea) return;
    messageLabel->text = "스킬을 업그레이드 하시겠습니까?";
    LevelLabel->text = Format("\"{0}\" \n업그레이드 레벨 {1}", name, level + 1);
    LevelLabel->color = {1, .49803922f, 0, 1};
}

void SkillNoticeScreen::OnYesButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    OnBack();
    int points = SkillsDataHandler::Instance().playerAvailableSP;
    bool isAtHighestLevel = skill->skillLevel && skill->skillLevel >= skill->skillMaxLevel;
    if (isAtHighestLevel) return void(DynamicErrorScreen::Say("cant_more_skill_levelup_text"));
    if (points < skill->skillRequiredSP) return void(DynamicErrorScreen::Say("insufficient_skill_point_text"));
    auto learn =
        skill->isProductionSkill ? &Skill_Instance::YesProductionLevelUpSkill : &Skill_Instance::YesLevelUpSkill;
    CoroutineHandler::Instance()->RunCoroutine(
        (ServerFunction::Skill().*learn)(skill->skillName, skill->skillLevel, StatusName(skill->skillStatus), points));
}
void SkillNoticeScreen::OnNoButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    OnBack();
}

// --- Forgetting or unequipping skills

void SkillsDiscardScreen::Ask(std::string_view question, std::function<void()> onYes) {
    auto screen = UIScreenManager::Instance()->Show("SkillsDiscardPanel").As<SkillsDiscardScreen>();
    if (!screen) return;
    screen->messageLabel->text = Localization::Localize(question);
    screen->onConfirmation = std::move(onYes);
}
void SkillsDiscardScreen::OnYesButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    OnBack();
    onConfirmation();
}
void SkillsDiscardScreen::OnNoButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    OnBack();
}

void SkillsDiscardScreen::ResetAllSkills() {
    constexpr int hardTraining = 8;  // the skill that raises the character's strength
    auto& skills = SkillsDataHandler::Instance();
    auto training = skills.Find(hardTraining);
    float strengthPercent = training ? training->passiveEffectRate * 100 : 0;
    CoroutineHandler::Instance()->RunCoroutine(
        ServerFunction::Skill().ResetSkills({skills.playerAvailableSP, strengthPercent}));
}
