// The questions that the skills screen asks before it changes something for good.
#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/battle/skills/SkillsItem.h"
#include "game/ui/ActiveScreen.h"

// Asks whether to learn or upgrade a skill.
class SkillNoticeScreen : public ActiveScreen {
public:
    Ref<Text> messageLabel, LevelLabel;
    Ref<Button> yesButton;

    void Ask(Shared<SkillsItem> asked);
    void OnYesButtonClick();
    void OnNoButtonClick();

private:
    Shared<SkillsItem> skill;
};

class SkillsDiscardScreen : public ActiveScreen {
public:
    Ref<Text> messageLabel;

    static void Ask(std::string_view question, std::function<void()> onYes);
    static void ResetAllSkills();
    void OnYesButtonClick();
    void OnNoButtonClick();

private:
    std::function<void()> onConfirmation;
};
