#include "game/flow/hub/Portal.h"

#include "engine/net/rooms/RoomClient.h"
#include "engine/world/Shape.h"
#include "game/core/records/PartyState.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Display.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/flow/Ways.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PartyOrders.h"

using namespace GameInformation;

FIELDS(Portal, Component)

void Portal::OnFirstFrame() { isPlayerInTutorial = GameManager::IsTutorial(); }

static void GoToWorldMap() {
    isAutoRepeat = false;
    SetisAutoPlay(false);
    Character_Location = "World Map";
    Ways::To("WorldMap");
}

void Portal::OnTriggerEnter(Shape& other) {
    auto view = other.node->GetInParents<NetworkView>();
    if (other.node->Tag() != "Player" || (view && !view->IsMine())) return;
    if (isPlayerInTutorial) return GoToWorldMap();
    if (PartyLink::partyState == PartyState::MEMBER) return;
    PartyCheckAndGoToWorld();
}

bool Portal::HasWeapon() {
    return EquipmentDataHandlerVer2::Instance().weaponSlot.equipSlotStatus != EquipmentSlotData::SlotStatus::EMPTY;
}

bool Portal::MayEnterWorldMap() {
    if (!PartyOrders::MayChooseDestination()) return false;
    if (!HasWeapon()) {
        DynamicErrorScreen::Say("You can't go to the world map with no weapon equipped!");
        return false;
    }
    if (PartyLink::partyDungeonType != PartyLink::cooperative) return true;
    const bool hasLeftParty = PartyLink::LeavePartyIfAlone();  // a party for the temple can't go to the map
    if (!hasLeftParty) DynamicErrorScreen::Say("impossible cooperative dungeon type party.");
    return hasLeftParty;
}

void Portal::PartyCheckAndGoToWorld() {
    if (!MayEnterWorldMap()) return;
    Character_Location = "World Map";
    constexpr int lastStage = MAX_STAGENUM - 1;  // who has won it has no next one
    ChangeStageAvail = std::min(ChangeStageAvail, lastStage);
    if (PartyLink::partyState == PartyState::MASTER && EmitGoWorldMap) return EmitGoWorldMap();
    Ways::To("WorldMap");
}
