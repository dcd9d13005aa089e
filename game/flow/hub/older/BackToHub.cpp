// Shows the village's buttons again when a panel's back bar is pressed.
#include "engine/ui/Controls.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/LobbyHUDVariants.h"
#include "game/flow/hub/older/BackScreen.h"
#include "game/ui/UIScreenManager.h"

static Ref<LobbyHUDScreen> Hud() { return UIScreenManager::Instance()->Open<LobbyHUDScreen>("LobbyHUDPanel"); }

static void ShowButtons() {
    auto hud = Hud();
    if (!hud) return;
    LobbyHUDScreen_Normal::g_ePrevScreen = LobbyHUDScreen_Normal::EPrevScreen::EMPTY;
    hud->hudContainer->SetActive(hud->showHUDToggle->isOn);
}

static const bool hears = [] {
    BackScreen::onBackPressed.push_back(ShowButtons);
    return true;
}();
