// Shows what the player's skills look like, on a figure of the same gender.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/items/growth/CollectionScreen.h"

class PlayerSkillPreview : public ActiveScreen {
public:
    Ref<SkeletonAnimation> male, female;
    List<Ref<Button>> skillButtons;  // in the order of `skills` in the .cpp
    Ref<Button> backButton, SkillDemoButton, CollectionButton, PremiumButton;

    void OnSkillClick(int skill);
    void OnCollectionButtonClick() { CollectionScreen::OpenFromPreview("CollectionPanel"); }
    void OnPremiumButtonClick() { CollectionScreen::OpenFromPreview("CollectionPremiumPanel"); }
    void OnPlayerSkillDemoClick() { PlayButtonSFX(); }  // this panel is the demo
    void Show() override;

private:
    Task Perform(std::string skill);
    void SetSkillButtonsInteractable(bool on);
    Ref<SkeletonAnimation> Figure() const;
};
