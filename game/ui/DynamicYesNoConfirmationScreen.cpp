#include "game/ui/DynamicYesNoConfirmationScreen.h"

#include "engine/core/Loop.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Canvas.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

using Question = DynamicYesNoConfirmationScreen;

FIELDS(DynamicYesNoConfirmationScreen, ActiveScreen, messageLabel, titleLabel, GlowingSkeleton)
CALLS(DynamicYesNoConfirmationScreen, OnYesButtonClick, OnNoButtonClick)

static constexpr Question::Flag order[] = {&Question::isGuildAllianceRelease,
                                           &Question::isPartyMine,
                                           &Question::IsPartyChannel,
                                           &Question::isBossLeave,
                                           &Question::isAddGemstone,
                                           &Question::isRemoveGemstone,
                                           &Question::isUpgradeGemstone,
                                           &Question::isUnlockGemstone,
                                           &Question::isTutorial,
                                           &Question::isQuit,
                                           &Question::isForShieldEvolution,
                                           &Question::isForShieldAdvance,
                                           &Question::isDeleteMail,
                                           &Question::isPartyLeave,
                                           &Question::isBlockPlayer,
                                           &Question::isDeleteListing,
                                           &Question::isChannelChange,
                                           &Question::isDeleteFriened,
                                           &Question::isUnblockPlayer,
                                           &Question::isUseStardustWorldMapStart,
                                           &Question::isCrafting,
                                           &Question::isUniqueMaterial,
                                           &Question::isMaterialProcessing,
                                           &Question::isEvolution,
                                           &Question::isNoShieldUpgrade,
                                           &Question::isUpgradeLevelIgnore,
                                           &Question::isAccessoryProduction,
                                           &Question::isAutoAccessory_in_Unique,
                                           &Question::IsUseShieldToUpgradeAccessory};

static std::vector<Question::Answer>& Answers() {
    static std::vector<Question::Answer> answers(std::size(order));
    return answers;
}
void Question::Yes(Flag flag, Answer answer) {
    for (std::size_t i = 0; i < std::size(order); i++)
        if (order[i] == flag) Answers()[i] = std::move(answer);
}
static const bool quits = (Question::Yes(&Question::isQuit, [](Question&) { Loop::Quit(); }), true);

Ref<Question> Question::Ask(std::string_view message, std::function<void()> yes) {
    auto manager = UIScreenManager::Instance();
    manager->Show("DynamicYesNoConfirmationPanel");
    auto popup = manager->Open<Question>("DynamicYesNoConfirmationPanel");
    if (!popup) return {};
    // A new question on the open popup starts clean, or yes would answer the old one too.
    for (Flag flag : order) (*popup).*flag = false;
    popup->OnClickYesButton.clear(), popup->OnClickNoButton.clear();
    popup->bIsCustomYesButton = popup->bIsCustomNoButton = false;
    popup->InitializeMessage(message);
    if (yes) popup->OnClickYesButton.push_back(std::move(yes));
    return popup;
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
    messageLabel->maxSize = 26;
}
void Question::InitializeTitle(std::string_view title) { titleLabel->text = Localization::Localize(title); }

void Question::SetIsGlowing(bool on) {
    if (!GlowingSkeleton) return;
    GlowingSkeleton->node->SetActive(on);
    if (on && GlowingSkeleton->State()) GlowingSkeleton->State()->Set(0, "emphasize", true);
}

void Question::Show() {
    ActiveScreen::Show();
    auto canvas = node->GetOrAdd<Canvas>();
    if (GameInformation::SceneName == "Forest" || GameInformation::SceneName == "CooperativeForest")
        canvas->overrideSorting = true, canvas->order = 6;
}

void Question::OnYesButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    if (bIsCustomYesButton) return;
    isYesClick = true;
    for (std::size_t i = 0; i < std::size(order); i++) {
        if (!(this->*order[i])) continue;
        if (Answers()[i]) Answers()[i](*this);
        OnBack();
        break;
    }
    auto actions = std::exchange(OnClickYesButton, {});  // closing clears the field
    for (auto& action : actions) Guard("yes", action);
    if (!actions.empty()) OnBack();
}

void Question::OnNoButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    if (bIsCustomNoButton) return;
    isYesClick = false;
    auto actions = std::exchange(OnClickNoButton, {});
    for (auto& action : actions) Guard("no", action);
    OnBack();
}

void Question::OnBack() {
    if (onClosed) onClosed(*this);
    UIScreenManager::Instance()->ForceHide(ScreenName());
}
