// A question with yes and no. It closes first, then the action for the answer runs:
//
//   DynamicYesNoConfirmationScreen::Ask("Do you wish to continue?", [] { ... });
//   if (co_await DynamicYesNoConfirmationScreen::AskYesNo("Do you wish to continue?")) ...
#pragma once
#include "game/ui/ActiveScreen.h"

class DynamicYesNoConfirmationScreen : public ActiveScreen {
public:
    Ref<Text> messageLabel, titleLabel;
    Ref<SkeletonAnimation> GlowingSkeleton;

    // True if the question is whether to end the game or the guide: the player can then always say no, and a stage that
    // was paused for the question goes on.
    bool interrupts = false;
    std::function<void()> OnClickYesButton;

    static Ref<DynamicYesNoConfirmationScreen> Ask(std::string_view message, std::function<void()> onYes = {});
    // Asks whether to end the game. This question lies above everything else.
    static Ref<DynamicYesNoConfirmationScreen> AskToLeave();
    static TaskOf<bool> AskYesNo(std::string message);  // true only if the player presses yes
    static bool Decline();                              // answers no to the open question; false: none is open
    void InitializeMessage(std::string_view message1, std::string_view message2 = {});
    void InitializeTitle(std::string_view title);
    void SetGlowing(bool on);

    void OnYesButtonClick();
    void OnNoButtonClick();
    void Show() override;
    void OnShowWhileOpen() override;
    void OnBack() override;
    void OnMessageClosed() override;  // a message over the question was closed: that answers no

    static inline std::function<void()> resumePausedStage;  // lets a stage go on that was paused for the question
    static inline std::function<bool()> mustAnswerYes;      // returns true while the guide allows no other answer

private:
    void ExplainLostReward();
};
