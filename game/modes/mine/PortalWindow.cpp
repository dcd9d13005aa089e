#include "game/modes/mine/PortalWindow.h"

#include "engine/net/rooms/RoomClient.h"
#include "engine/world/Shape.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/Ways.h"
#include "game/flow/hub/Portal.h"
#include "game/modes/mine/ProductionManager.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Hud.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(PortalWindow, ActiveScreen)
CALLS(PortalWindow, OnMiningButtonClick, OnForestButtonClick, OnNoButtonClick)
FIELDS(OpenPortalWindow, Component)

static bool MayEnter() {
    if (!TutorialDone()) return false;
    if (!Portal::HasWeapon()) {
        DynamicErrorScreen::Say("You can't go to the world map with no weapon equipped!");
        return false;
    }
    if (PartyLink::memberCount() < 2) return true;
    PartyOrders::ConfirmSoloPanel([] { UIScreenManager::Instance()->Show("PortalPanel"); });
    return false;
}
static const bool entranceRegistered = PanelEntrances::Add({.panels = {"PortalPanel"}, .mayEnter = MayEnter});

// Opens the panel only for this player's own character, as the other players' characters also walk in here.
void OpenPortalWindow::OnTriggerEnter(Shape& other) {
    auto view = other.node->GetInParents<NetworkView>();
    if (other.node->Tag() == "Player" && (!view || view->IsMine())) PanelEntrances::Press("PortalPanel");
}

void PortalWindow::Choose(const char* place) {
    SoundManager::PlayButtonTapSFX();
    if (PlayerLevel < ProductionManager::minLevel)
        return void(DynamicErrorScreen::Say(ProductionManager::levelTooLowText));
    if (PartyLink::partyState != PartyState::NONE && PartyLink::ShowCheckPartyLeave)
        return PartyLink::ShowCheckPartyLeave([place] { Initialize(place); });
    Initialize(place);
}

void PortalWindow::Initialize(const char* place) {
    ChangeStageAvail = std::min(ChangeStageAvail, MAX_STAGENUM - 1);
    Character_Location = place;
    Ways::To("Mine");
}

void PortalWindow::OnNoButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
    constexpr bool evenIfFolded = false;
    Hud::showButtons(evenIfFolded);
}
