// Shows a companion of the book with its attacks, its skill and its description.
#pragma once
#include "game/items/growth/CollectionScreen.h"

class CompanionExplanScreen : public Component {  // the companion's description
public:
    Ref<Text> m_pHeader, m_pTypeContents, m_pCharacteristicContents, m_pSkillCharacterContents,
        m_pPreferredPositionContents;
    List<Ref<Node>> m_pPerGradeContainer;
    void ShowDescription(const std::string& companion, int stars);
};

class CollectionCompanionSkillPreview : public ActiveScreen {
public:
    Ref<Node> companion, darkPanel;
    Ref<Button> attackButton, skillButton;
    Ref<CompanionExplanScreen> explanation;

    void SetCompanion(const std::string& name, bool hasAttack, int stars);
    void OnSkillClick();
    void OnAttackClick();
    void OnCollectionButtonClick() { CollectionScreen::OpenFromPreview("CollectionPanel"); }
    void OnPremiumButtonClick() { CollectionScreen::OpenFromPreview("CollectionPremiumPanel"); }
    void OnPlayerSkillDemoClick();  // opens the player's own skills above this panel
    void OnBack() override;

private:
    Task PlayMotions(List<std::string> motions);
    Task PlayMotion(Ref<SkeletonAnimation> figure, std::string motion);
    void SetSkillButtonsInteractable(bool on);
    std::string name;
};
