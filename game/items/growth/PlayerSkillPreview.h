// A figure like the player's own shows what its skills look like.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/ui/ActiveScreen.h"

class PlayerSkillPreview : public ActiveScreen {
public:
    Ref<SkeletonAnimation> male, female;
    List<Ref<Button>> skillButtons;  // in the order of the list

    void OnSkillClick(int skill);
    void OnCollectionButtonClick();
    void Show() override;

private:
    Task Perform(std::string skill);
    Ref<SkeletonAnimation> Figure() const;
};
