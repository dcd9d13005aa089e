// A question with yes and no. It closes, then whoever has asked does what was answered:
//
//   DynamicYesNoConfirmationScreen::Ask("Do you wish to continue?", [] { ... });
//   if (co_await DynamicYesNoConfirmationScreen::Agrees("Do you wish to continue?")) ...
#pragma once
#include "game/ui/ActiveScreen.h"

class DynamicYesNoConfirmationScreen : public ActiveScreen {
public:
    Ref<Text> messageLabel, titleLabel;
    Ref<SkeletonAnimation> GlowingSkeleton;

    // The game's end and the guide's: it can always be declined, and what stood still for it goes on.
    bool interrupts = false;
    std::function<void()> OnClickYesButton;

    static Ref<DynamicYesNoConfirmationScreen> Ask(std::string_view message, std::function<void()> onYes = {});
    static Ref<DynamicYesNoConfirmationScreen> AskToLeave();  // the game: also while nothing else can be tapped
    static TaskOf<bool> PlayerAgrees(std::string message);    // true by "yes" alone, however else the question ends
    static bool Decline();                                    // what is asked now, for the back key; false: nothing is
    void InitializeMessage(std::string_view message1, std::string_view message2 = {});
    void InitializeTitle(std::string_view title);
    void SetIsGlowing(bool on);

    void OnYesButtonClick();
    void OnNoButtonClick();
    void Show() override;
    void OnShowWhileOpen() override;
    void OnBack() override;
    void OnMessageClosed() override;  // the question is over, too: No

    static inline std::function<void()> resumeStage;    // a stage or fight that stood still for the question
    static inline std::function<bool()> mustAnswerYes;  // a guide lets the player do nothing else

private:
    void ExplainLostReward();
};
