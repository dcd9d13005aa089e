// Asks whether a companion shall really be used up to strengthen another one. "No" removes the companion that was added
// last.
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/ui/ActiveScreen.h"
#include "game/ui/UIScreenManager.h"

class CompanionConfirmStrengthenScreen : public ActiveScreen {
public:
    Ref<Text> message;

    void InitializeMessage(std::string Message) { message->text = Localization::Localize(Message); }
    void OnYesButtonClick() {
        SoundManager::PlayButtonTapSFX();
        OnBack();
    }
    void OnNoButtonClick() {
        UIScreenManager::Instance()->CallScreen("CompanionStrengthenPanel", "LetGoOfLast");
        OnYesButtonClick();
    }
};
FIELDS(CompanionConfirmStrengthenScreen, ActiveScreen, message)
CALLS(CompanionConfirmStrengthenScreen, InitializeMessage, OnYesButtonClick, OnNoButtonClick)
