// What must be loaded before a panel about companions opens: the player's own companions, or another player's.
#include "game/core/records/ViewedPlayer.h"
#include "game/core/state/Alarms.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/PanelEntrances.h"

static Task LoadCompanions() {
    if (ViewedPlayer::who) return PetInventoryDataHandler::LoadCompanionInventoryData(ViewedPlayer::who);
    return InventoryDataHandler::Instance().LoadInventoryData(InventoryDataHandler::companions);
}
static Task LoadTeam() {
    co_await CompanionTeam::Load(ViewedPlayer::who);
    co_await LoadCompanions();
}

static const bool companionEntrancesRegistered[] = {
    PanelEntrances::Add({.panels = {"CompanionInventoryPanel", "CompanionPVEEquipPanel"}, .load = LoadTeam}),
    PanelEntrances::Add({.panels = {"CompanionDetailPanel", "CompanionInventoryPanel"},
                         .badge = &GameInformation::CompanionAlarmCheck,
                         .load = LoadCompanions}),
    PanelEntrances::Add({.panels = {"CompanionPVPEquipPanel", "CompanionInventoryPanel", "BackPVPCompanionPanel"},
                         .load = LoadCompanions}),
    PanelEntrances::Add({.panels = {"CollectionPanel"}, .load = LoadCompanions, .sound = "Collection"})};
