#include "game/items/growth/CompanionSkillPreview.h"

#include "engine/ui/Controls.h"
#include "game/battle/companions/Pet_Collection.h"
#include "game/core/records/XmlManager.h"
#include "game/core/sound/NoMusic.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/tables/Companions.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/growth/CompanionPicture.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CompanionExplanScreen, Component, m_pHeader, m_pTypeContents, m_pCharacteristicContents,
       m_pSkillCharacterContents, m_pPreferredPositionContents, m_pPerGradeContainer)
FIELDS(CollectionCompanionSkillPreview, ActiveScreen, companion, darkPanel, attackButton, skillButton, explanation)
CALLS(CollectionCompanionSkillPreview, OnSkillClick, OnAttackClick, OnCollectionButtonClick, OnPremiumButtonClick,
      OnPlayerSkillDemoClick)

void CompanionExplanScreen::ShowDescription(const std::string& companion, int stars) {
    using Info = XmlCompanionInfoIllustrated;
    auto info = XmlManager::GetXmlData<Info>("CompanionInfo.xml", companion, Info::INFO_END);
    auto text = [&](int which) {
        return info ? Localization::Localize(info->m_arrContents[std::size_t(which)]) : std::string();
    };
    m_pHeader->text = Localization::Localize(companion);
    CompanionFigure::ShowStars(m_pPerGradeContainer, stars);
    m_pTypeContents->text = text(Info::INFO_TYPE);
    m_pCharacteristicContents->text = text(Info::INFO_CHARACTERISTIC);
    m_pSkillCharacterContents->text = text(Info::INFO_SKILLCHARACTER);
    m_pPreferredPositionContents->text = text(Info::INFO_PREFERREDPOSITION);
}

void CollectionCompanionSkillPreview::SetCompanion(const std::string& companionObjectName, bool hasAttack, int stars) {
    name = companionObjectName;
    ShowInPicture(*companion, name, "Collection");
    attackButton->node->SetActive(hasAttack && name != "Alexia");  // Alexia has only her skill
    explanation->ShowDescription(name, stars);
}

void CollectionCompanionSkillPreview::SetSkillButtonsInteractable(bool on) {
    skillButton->interactable = attackButton->interactable = on;
}

void CollectionCompanionSkillPreview::OnSkillClick() {
    SoundManager::PlayButtonTapSFX();
    darkPanel->SetActive(true);
    StartTask(PlayMotions({"Skill"}));
}

void CollectionCompanionSkillPreview::OnAttackClick() {
    SoundManager::PlayButtonTapSFX();
    StartTask(PlayMotions({"Attack1", "Attack2"}));
}

static bool IsRangedAttacker(const std::string& name) {
    auto* info = GameDictionary::FindCompanion(name);
    constexpr int assassin = 1, tanker = 2, fighter = 5;
    int type = info ? info->Companion_Type_ID : fighter;
    return type != assassin && type != tanker && type != fighter;
}

Task CollectionCompanionSkillPreview::PlayMotion(Ref<SkeletonAnimation> figure, std::string motion) {
    SoundManager::PlaySFX(name + "_" + motion);
    float length = figure->Duration(motion);
    if (length <= 0) co_return;  // some companions have only one attack
    figure->SetAnimationName(motion);
    if (auto copy = companion->GetInChildren<Pet_Collection>(); copy && IsRangedAttacker(name)) copy->Shoot(motion);
    co_await Seconds(length);
}

Task CollectionCompanionSkillPreview::PlayMotions(List<std::string> motions) {
    constexpr float between = 1;
    auto figure = companion->GetInChildren<SkeletonAnimation>(true);
    if (!figure) co_return;
    NoMusic whileItShows;
    SetSkillButtonsInteractable(false);
    figure->loop = false;
    for (int i = 0; i < motions.Count(); i++) {
        if (i) {
            figure->SetAnimationName("Idle");
            co_await Seconds(between);
        }
        co_await PlayMotion(figure, motions[i]);
    }
    figure->loop = true;
    figure->SetAnimationName("Idle");
    darkPanel->SetActive(false);
    SetSkillButtonsInteractable(true);
}

void CollectionCompanionSkillPreview::OnBack() {
    SoundManager::PlayButtonTapSFX();
    ActiveScreen::OnBack();
}
void CollectionCompanionSkillPreview::OnPlayerSkillDemoClick() {
    SoundManager::PlayButtonTapSFX();
    UIScreenManager::Instance()->Show("PlayerSkillPreviewPanel");
}
