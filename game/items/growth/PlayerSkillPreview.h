// A figure like the player's own shows what its skills look like.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/ui/ActiveScreen.h"

class PlayerSkillPreview : public ActiveScreen {
public:
    Ref<SkeletonAnimation> male, female;
    List<Ref<Button>> skillButtons;  // in the order of the list
    Ref<Button> backButton, SkillDemoButton, CollectionButton, PremiumButton;

    void OnSkillClick(int skill);
    void OnCollectionButtonClick() { LeaveFor("CollectionPanel"); }
    void OnPremiumButtonClick() { LeaveFor("CollectionPremiumPanel"); }
    void OnPlayerSkillDemoClick() { PlayButtonSFX(); }  // is open already
    void Show() override;

private:
    Task Perform(std::string skill);
    void SetSkillButtonsInteractable(bool on);
    void LeaveFor(const char* panel);
    Ref<SkeletonAnimation> Figure() const;
};
