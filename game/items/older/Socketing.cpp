// An empty panel for sockets, which nothing opens: gems are set in the item window.
#include "game/core/sound/SoundManager.h"
#include "game/items/BenchScreen.h"
#include "game/ui/UIScreenManager.h"

class BlacksmithSocketingScreen : public BenchScreen {
public:
    void OnBack() override {
        UIScreenManager::Instance()->ForceHide("BlacksmithSocketingInventoryItemDetailPanel");
        BenchScreen::OnBack();
    }
    void OnStartButtonClick() {
        SoundManager::PlayButtonTapSFX();
        UIScreenManager::Instance()->Show("BlacksmithSocketingConfirmPanel");
    }
};
FIELDS(BlacksmithSocketingScreen, BenchScreen)
CALLS(BlacksmithSocketingScreen, OnStartButtonClick)
