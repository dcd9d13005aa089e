// An empty panel that nothing opens any more. When it closes, the village's buttons are shown again.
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
