#include "game/flow/guide/TutorialScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/FirstLetters.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

FIELDS(TutorialScreen, ActiveScreen, guideNameText, guideMessageText, guideSkipText)
CALLS(TutorialScreen, OnNextButtonClick, OnSkipButtonClick)

static void StopVoices() {
    for (const char* voice :
         {"T_forestDialogue0", "T_forestDialogue1", "T_forestDialogue2", "T_forestDialogue3", "T_forestDialogue4",
          "T_lobbyAdvanceDialogue", "T_lobbyBlackSmithDialogue", "T_lobbyCompanionStrengthenAndEvolveDialogue",
          "T_lobbyCompleteTutorialDialogue", "T_lobbyCompleteTutorialDialogue2", "T_lobbyFirstDialogue",
          "T_lobbyFourthDialogueA", "T_lobbySecondDialog", "T_lobbySkillsDialogue", "T_lobbySkillsFinishDialogue",
          "T_lobbyUpgradeDialogue", "Congratulation0", "Congratulation1"})
        SoundManager::StopSFX(voice);
}

void TutorialScreen::Say(const std::string& words, double forEachLetter) {
    StopVoices();
    guideNameText->text = Localization::Localize("Guide [Maya]");
    message.clear();
    for (auto& key : Split(words, '|')) {
        if (!message.empty()) message += " ";
        message += key == "{0}" ? GameInformation::FinalUsername : Localization::Localize(key);
    }
    isWhole = false;
    startTime = Time::RealSecondsSinceStart();
    secondsPerLetter = forEachLetter;
    isSkipped = false;
    guideMessageText->text = "";
    // Lessons after the tutorial are short, so they have no "Skip" button.
    guideSkipText->node->Parent()->SetActive(!GameInformation::TutorialDone());
}

void TutorialScreen::OnFrame() {
    if (isWhole) return;
    const int letters = int((Time::RealSecondsSinceStart() - startTime) / secondsPerLetter);
    guideMessageText->text = ShowFirstLetters(message, letters);
    isWhole = guideMessageText->text == message;
}

void TutorialScreen::OnNextButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (isWhole) return UIScreenManager::Instance()->ForceHide(ScreenName());
    isWhole = true;  // the first tap only shows the rest of the words
    guideMessageText->text = message;
}
void TutorialScreen::OnSkipButtonClick() {
    SoundManager::PlayButtonTapSFX();
    isSkipped = true;
    UIScreenManager::Instance()->ForceHide(ScreenName());
}
