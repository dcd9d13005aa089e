// Closes the panels that show another player's things, and opens those of the arena team.
#include "game/core/records/ViewedPlayer.h"
#include "game/flow/hub/LobbyHUDVariants.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/ScreenNames.h"
#include "game/ui/UIScreenManager.h"

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }

// Closes the panels that show another player's things: first the companion's details, the others at the next call.
// True: all are closed.
bool LobbyHUDScreen::CloseViewedPlayerPanels() {
    auto& screens = Screens();
    if (screens.IsVisible("CompanionDetailPanel")) {
        screens.ForceHide("CompanionDetailPanel");
        if (auto equipment = screens.GetActiveScreen("EquipmentPanel")) equipment->node->SetActive(true);
        return false;
    }
    ViewedPlayer::End();
    screens.ForceHide("CompanionPVEEquipPanel");
    screens.ForceHide("EquipmentPanel");
    return true;
}

void LobbyHUDScreen::For_PVP_Companion() { PanelEntrances::Press("CompanionPVPEquipPanel"); }
void LobbyHUDScreen::ForArenaScreen() {
    bool companions = std::string_view(ScreenNames::DYNAMIC_PVP_HUD_SCREEN_STRING) == "PVPPetHUDPanel";
    Screens().Show(companions ? "CompanionBrawlPanel" : "TeamBattlePanel");
}
