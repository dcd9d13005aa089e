// A screen over the village: its buttons and the chat come back with its end.
#include "game/core/sound/SoundManager.h"
#include "game/ui/ActiveScreen.h"
#include "game/ui/Hud.h"

class PlayerInfoScreen : public ActiveScreen {
public:
    void OnBack() override;
};
FIELDS(PlayerInfoScreen, ActiveScreen)

void PlayerInfoScreen::OnBack() {
    SoundManager::PlayButtonTapSFX();
    Hud::showButtons(true);
    ActiveScreen::OnBack();
}
