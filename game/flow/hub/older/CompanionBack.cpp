// A back button for the companion's details, from before that panel had one.
#include "game/core/sound/SoundManager.h"
#include "game/flow/hub/LobbyHUDVariants.h"
#include "game/flow/hub/older/BackScreen.h"
#include "game/ui/UIScreenManager.h"

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }

void LobbyHUDScreen_Normal::CreateCompanionBackButton() {
    auto details = Screens().GetActiveScreen("CompanionDetailPanel");
    if (!details) return;
    node->GetOrAdd<BackButton>()->Create(
        0, 0, 125, 80, [self = Ref(this)] { self->GoBackFromCompanion(); }, details->node);
}
void LobbyHUDScreen_Normal::GoBackFromCompanion() {
    using enum EPrevScreen;
    SoundManager::PlayButtonTapSFX();
    auto loaded = Screens().LoadedScreenNames();
    auto close = [&](const char* panel) {
        node->GetOrAdd<BackButton>()->BackToPrevScreen(loaded.IndexOf(panel), true);
    };
    constexpr const char* piece = "CompanionAccessoryItemDetailPanel";
    EPrevScreen from = g_ePrevScreen;
    if (from == EMPTY) return node->GetOrAdd<BackButton>()->BackToPrevScreen(loaded.Count() - 1, false);
    if (from == EQUIP) {
        close("ItemDetailWindowPanel");
        Screens().CallScreen("CompanionDetailPanel", "OnEquipOrganizeButtonClick");
    } else if (from == MAIN)
        close(Screens().IsVisible(piece) ? piece : "InventorySystemPanel");
    g_ePrevScreen = from == EQUIP || Screens().IsVisible("InventorySystemPanel") ? MAIN : EMPTY;
    UIScreenManager::Redraw();
}
