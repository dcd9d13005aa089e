// The ways back from companions, and the arena's team.
#include "game/core/records/ViewedPlayer.h"
#include "game/core/sound/SoundManager.h"
#include "game/flow/hub/LobbyHUDVariants.h"
#include "game/flow/hub/older/BackScreen.h"
#include "game/ui/Doors.h"
#include "game/ui/ScreenNames.h"
#include "game/ui/UIScreenManager.h"

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }

// Back from another player's things, one panel after the other. Whether that was the last.
bool LobbyHUDScreen::LeaveOtherPlayer() {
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

void LobbyHUDScreen_Normal::CreateCompanionBackButton() {
    auto details = Screens().GetActiveScreen("CompanionDetailPanel");
    if (!details) return;
    node->GetOrAdd<BackButton>()->Create(
        0, 0, 125, 80, [self = Ref(this)] { self->BackFromCompanion(); }, details->node);
}
void LobbyHUDScreen_Normal::BackFromCompanion() {
    using enum EPrevScreen;
    SoundManager::PlayButtonTapSFX();
    auto loaded = Screens().LoadedNames();
    auto close = [&](const char* panel) {
        node->GetOrAdd<BackButton>()->BackToPrevScreen(loaded.IndexOf(panel), true);
    };
    constexpr const char* piece = "CompanionAccessoryItemDetailPanel";
    EPrevScreen from = g_ePrevScreen;
    if (from == EMPTY) return node->GetOrAdd<BackButton>()->BackToPrevScreen(loaded.Count() - 1, false);
    if (from == EQUIP) {
        close("ItemDetailWindowPanel");
        Screens().Tell("CompanionDetailPanel", "OnEquipOrganizeButtonClick");
    } else if (from == MAIN)
        close(Screens().IsVisible(piece) ? piece : "InventorySystemPanel");
    g_ePrevScreen = from == EQUIP || Screens().IsVisible("InventorySystemPanel") ? MAIN : EMPTY;
    UIScreenManager::Redraw();
}

void LobbyHUDScreen::For_PVP_Companion() { Doors::Press("CompanionPVPEquipPanel"); }
void LobbyHUDScreen::ForArenaScreen() {
    bool companions = std::string_view(ScreenNames::DYNAMIC_PVP_HUD_SCREEN_STRING) == "PVPPetHUDPanel";
    Screens().Show(companions ? "CompanionBrawlPanel" : "TeamBattlePanel");
}
