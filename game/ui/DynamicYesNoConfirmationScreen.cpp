#include "game/ui/DynamicYesNoConfirmationScreen.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "game/assets/MemoryManager.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/ShowPanel.h"
#include "game/ui/UIScreenManager.h"

using Question = DynamicYesNoConfirmationScreen;
using namespace GameInformation;

FIELDS(DynamicYesNoConfirmationScreen, ActiveScreen, messageLabel, titleLabel, GlowingSkeleton)
CALLS(DynamicYesNoConfirmationScreen, OnYesButtonClick, OnNoButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

// --- Asking

Ref<Question> Question::Ask(std::string_view message, std::function<void()> onYes) {
    constexpr const char* panel = "DynamicYesNoConfirmationPanel";
    if (auto open = Manager().Open<Question>(panel)) open->OnMessageClosed();  // answers "No" to the old question
    auto popup = ShowPanel<Question>(panel);
    if (!popup) return {};
    popup->InitializeMessage(message);
    popup->OnClickYesButton = std::move(onYes);
    return popup;
}

Ref<Question> Question::AskToLeave() {
    auto question = Ask("Do you wish to exit the game?", MemoryManager::Out);
    if (!question) return {};
    question->interrupts = true;
    // If an invitation covered the question, the question's "Yes" would seem to accept the invitation.
    constexpr int aboveInvitations = 13;
    Manager().RaisePopup(*question, aboveInvitations);
    return question;
}

TaskOf<bool> Question::AskYesNo(std::string message) {
    auto yes = std::make_shared<bool>(false);
    Ask(message, [yes] { *yes = true; });
    // The question holds the other pointer to `yes`. If this is the only one left, the question was closed without a
    // yes.
    co_await Until([&] { return *yes || yes.use_count() == 1; });
    co_return *yes;
}

bool Question::Decline() {
    auto open = Manager().Open<Question>("DynamicYesNoConfirmationPanel");
    if (!open) return false;
    open->OnNoButtonClick();
    return true;
}

void Question::Show() {
    constexpr int minLayer = 5, minLayerInStage = 6;
    bool isInStage = SceneName == "Forest" || SceneName == "CooperativeForest";
    Manager().RaisePopup(*this, isInStage ? minLayerInStage : minLayer);
    ActiveScreen::Show();
}

// Clears the answers to the old question. Otherwise a yes to the new question would count for the old one, too.
void Question::OnShowWhileOpen() {
    interrupts = false;
    OnClickYesButton = {};
}

void Question::InitializeMessage(std::string_view message1, std::string_view message2) {
    messageLabel->rich = true;
    if (message1.empty()) {
        if (message2.empty()) messageLabel->text.clear();
        return;
    }
    messageLabel->text = Localization::Localize(message1);
    if (!message2.empty()) messageLabel->text += "\n " + Localization::Localize(message2);
    messageLabel->size = float(Localization::GetFontSize());
    messageLabel->maxSize = 30;
}
void Question::InitializeTitle(std::string_view title) { titleLabel->text = Localization::Localize(title); }

void Question::SetGlowing(bool on) {
    if (!GlowingSkeleton) return;
    GlowingSkeleton->node->SetActive(on);
    constexpr bool loops = true;
    if (on && GlowingSkeleton->State()) GlowingSkeleton->State()->Set(0, "emphasize", loops);
}

// --- Answers

void Question::OnYesButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    auto action = std::exchange(OnClickYesButton, {});
    OnBack();
    if (action) Guard("yes", action);
}

void Question::OnNoButtonClick() {
    if (!interrupts && mustAnswerYes && mustAnswerYes()) return;  // the guide allows no other answer
    SoundManager::PlaySFX("ButtonTap");
    bool hasPausedStage = interrupts && resumePausedStage && !Manager().IsVisible("LobbyHUDPanel");
    OnBack();
    if (hasPausedStage) resumePausedStage();
    ExplainLostReward();
}

// A party's stage can end without its reward; the player learns of it after any question.
void Question::ExplainLostReward() {
    bool isStage = forestType == ForestType::FOREST || forestType == ForestType::DAILYDUNGEON;
    if (!isStage || PartyLink::partyState == PartyState::NONE) return;
    if (PartyLink::notReachableStageClear)
        DynamicErrorScreen::Say("The internet connection is lost and cannot be rewarded.");
    else if (monsterNeedTokill <= 0 && CurHp < 1)
        DynamicErrorScreen::Say("You can't get compensation because you're dead.");
}

// A message over the question was closed, or a new question comes: that answers No, so that a paused fight goes on.
void Question::OnMessageClosed() {
    if (node->Active())
        OnNoButtonClick();
    else
        OnBack();
}
void Question::OnBack() {
    if (!Ref(this)) return;
    OnClickYesButton = {};
    Manager().ForceHide(ScreenName());
}
