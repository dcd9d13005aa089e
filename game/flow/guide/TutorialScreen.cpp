#include "game/flow/guide/TutorialScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

FIELDS(TutorialScreen, ActiveScreen, guideNameText, guideMessageText)
CALLS(TutorialScreen, OnNextButtonClick, OnSkipButtonClick)

void TutorialScreen::Say(const std::string& words) {
    guideNameText->text = Localization::Localize("Guide [Maya]");
    message.clear();
    for (auto& key : Split(words, '|'))
        message += (message.empty() ? "" : " ") +
                   (key == "{0}" ? GameInformation::FinalUsername : Localization::Localize(key));
    shown = 0, begun = Time::Real();
    guideMessageText->text = "";
}

void TutorialScreen::OnFrame() {
    constexpr double each = .01;
    if (shown >= message.size()) return;
    auto letters = std::size_t((Time::Real() - begun) / each);
    shown = 0;
    for (; letters && shown < message.size(); letters--) NextLetter(message, shown);
    guideMessageText->text = message.substr(0, shown);
}

void TutorialScreen::OnNextButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (shown >= message.size()) return UIScreenManager::Instance()->ForceHide(ScreenName());
    shown = message.size();
    guideMessageText->text = message;
}
void TutorialScreen::OnSkipButtonClick() {
    SoundManager::PlayButtonTapSFX();
    UIScreenManager::Instance()->ForceHide(ScreenName());
}
