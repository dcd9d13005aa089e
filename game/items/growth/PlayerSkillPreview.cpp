#include "game/items/growth/PlayerSkillPreview.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/battle/skills/SkillNames.h"
#include "game/core/figure/Outfit.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

FIELDS(PlayerSkillPreview, ActiveScreen, male, female, skillButtons)
CALLS(PlayerSkillPreview, OnSkillClick, OnCollectionButtonClick)

using Names = SkillNames;
static constexpr const char* skills[] = {
    Names::SKILL_BASH,         Names::SKILL_CHARGE,          Names::SKILL_BLADE_RAIN,    Names::SKILL_FATAL_SLASH,
    Names::SKILL_MADNESS,      Names::SKILL_RAGING_FORCE,    Names::SKILL_TORNADO_SLASH, Names::SKILL_SWORD_CANNON,
    Names::SKILL_SWORD_IMPACT, Names::SKILL_UNLIMITED_BLADES};

Ref<SkeletonAnimation> PlayerSkillPreview::Figure() const { return GameInformation::CharacterPlayer ? female : male; }

void PlayerSkillPreview::Show() {
    ActiveScreen::Show();
    bool isWoman = GameInformation::CharacterPlayer;
    male->node->SetActive(!isWoman), female->node->SetActive(isWoman);
    Outfit{.gender = isWoman,
           .weapon = "Master Sword",
           .shirt = isWoman ? "Templar Shirt" : "Crusader Shirt",
           .shorts = isWoman ? "Templar Skirt" : "Crusader Pants",
           .gloves = isWoman ? "Templar Gauntlet" : "Crusader Gauntlet",
           .boots = isWoman ? "Templar Shoes" : "Crusader Shoes"}
        .Wear(Figure());
    for (int i = 0; i < skillButtons.Count(); i++) {
        skillButtons[i]->node->Find("Icon")->Get<Image>()->sprite = Sprites::Find("skillsbundle", skills[i]);
        skillButtons[i]->node->GetInChildren<Text>(true)->text = Localization::Localize(skills[i]);
    }
}

void PlayerSkillPreview::OnSkillClick(int skill) {
    SoundManager::PlayButtonTapSFX();
    StartTask(Perform(skills[skill]));
}

Task PlayerSkillPreview::Perform(std::string skill) {
    constexpr int voices = 6;
    for (auto& button : skillButtons) button->interactable = false;
    auto figure = Figure();
    std::string motion = "[Skill] " + skill;
    SoundManager::PlaySFX(Format("{0}S_Battle0{1}", figure == female ? "Female" : "Male", 1 + Random(0, voices - 1)));
    figure->loop = false;
    figure->SetAnimationName(motion);
    co_await Seconds(figure->Duration(motion));
    figure->loop = true;
    figure->SetAnimationName("Idle");
    for (auto& button : skillButtons) button->interactable = true;
}

void PlayerSkillPreview::OnCollectionButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
    UIScreenManager::Instance()->Show("CollectionPanel");
}
