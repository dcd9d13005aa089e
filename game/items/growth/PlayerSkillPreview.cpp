#include "game/items/growth/PlayerSkillPreview.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/battle/skills/SkillNames.h"
#include "game/core/figure/Outfit.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"

FIELDS(PlayerSkillPreview, ActiveScreen, male, female, skillButtons, backButton, SkillDemoButton, CollectionButton,
       PremiumButton)
CALLS(PlayerSkillPreview, OnSkillClick, OnCollectionButtonClick, OnPremiumButtonClick, OnPlayerSkillDemoClick)

using Names = SkillNames;
static constexpr const char* skills[] = {
    Names::SKILL_BASH,         Names::SKILL_CHARGE,          Names::SKILL_BLADE_RAIN,    Names::SKILL_FATAL_SLASH,
    Names::SKILL_MADNESS,      Names::SKILL_RAGING_FORCE,    Names::SKILL_TORNADO_SLASH, Names::SKILL_SWORD_CANNON,
    Names::SKILL_SWORD_IMPACT, Names::SKILL_UNLIMITED_BLADES};

Ref<SkeletonAnimation> PlayerSkillPreview::Figure() const { return GameInformation::CharacterPlayer ? female : male; }

void PlayerSkillPreview::Show() {
    ActiveScreen::Show();
    bool isWoman = GameInformation::CharacterPlayer;
    male->node->SetActive(!isWoman);
    female->node->SetActive(isWoman);
    Outfit{.gender = isWoman,
           .weapon = "Master Sword",
           .shirt = isWoman ? "Templar Shirt" : "Crusader Shirt",
           .shorts = isWoman ? "Templar Skirt" : "Crusader Pants",
           .gloves = isWoman ? "Templar Gauntlet" : "Crusader Gauntlet",
           .boots = isWoman ? "Templar Shoes" : "Crusader Shoes"}
        .Wear(Figure());
    for (int i = 0; i < skillButtons.Count(); i++) {
        skillButtons[i]->node->FindInTree("Icon")->Get<Image>()->sprite = Sprites::Find("skillsbundle", skills[i]);
        skillButtons[i]->node->GetInChildren<Text>(true)->text = Localization::Localize(skills[i]);
    }
}

void PlayerSkillPreview::OnSkillClick(int skill) {
    SoundManager::PlayButtonTapSFX();
    StartTask(Perform(skills[skill]));
}

void PlayerSkillPreview::SetSkillButtonsInteractable(bool on) {
    for (auto& button : skillButtons) button->interactable = on;
    for (auto& button : {backButton, SkillDemoButton, CollectionButton, PremiumButton}) button->interactable = on;
}

Task PlayerSkillPreview::Perform(std::string skill) {
    constexpr int voices = 6;
    constexpr double untilNext = .5;
    SetSkillButtonsInteractable(false);
    auto figure = Figure();
    std::string motion = "[Skill] " + skill;
    if (figure->Ended()) figure->SetAnimationName("");  // otherwise the same skill would not start again
    figure->loop = false;
    figure->SetAnimationName(motion);  // if the figure still shows this skill, it just goes on
    SoundManager::PlaySFX(Format("{0}S_Battle0{1}", figure == female ? "Female" : "Male", 1 + Random(0, voices - 1)));
    SoundManager::PlaySFX(skill);
    co_await Seconds(untilNext);
    SetSkillButtonsInteractable(true);
}
