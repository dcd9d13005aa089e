#include "game/battle/stage/LeaveStage.h"

#include "engine/net/rooms/RoomClient.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/flow/Ways.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

using namespace GameInformation;

// Gold that was picked up is lost on the way to the village, but a player who leaves a party keeps it.
void LeaveStage::RemovePickedUpGold() {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage) return;
    int lost = stage->tempGold;
    stage->tempGold = 0;
    SetPlayerGold(playerGold - lost);
}

bool LeaveStage::FollowsPartyLeader() { return PartyLink::partyState == PartyState::MEMBER && IsPartyLeaderHere(); }

bool LeaveStage::LeaveWithParty(PartyOrders::Order order) {
    if (FollowsPartyLeader() && PartyLink::ShowCheckPartyLeave) {
        PartyLink::ShowCheckPartyLeave(Now);
        return true;
    }
    // A player may have joined a party on the way to a fight alone: then the party waits in the village.
    const bool leadsParty = !Here::IsSolo() && PartyLink::partyState == PartyState::MASTER;
    if (!leadsParty) return false;
    PartyOrders::Send(order);  // this game receives the order, too, and leaves then
    return true;
}

std::string LeaveStage::CountdownText(int seconds) {
    return Localization::Localize("Returning to Village in") + " " + WithUnit(seconds, "seconds");
}

void LeaveStage::StopAutoRepeat() {
    if (IsCharging || PartyLink::partyState == PartyState::MEMBER) isAutoRepeat = false;
    IsCharging = false;
}

void LeaveStage::Now() {
    if (auto left = Mode::Now().left) left();
    StopAutoRepeat();
    Ways::To("Lobby");
}

// Whether the party is in this fight. During a fight alone, or one among strangers, it waits in the village.
static bool IsWithParty() {
    const bool isPartyTeam = SceneName == "ForestBoss" && !Here::IsSolo();  // a party fights Spirit Reaver as a team
    return PartyLink::partyState != PartyState::NONE && (Here::IsPartyFight() || isPartyTeam);
}

bool LeaveStage::WouldLeaveParty() { return IsWithParty() && PartyLink::memberCount() > 1; }

static void LeaveWithoutParty() {
    PartyLink::inventoryFull = false;  // full bags of other members no longer matter
    toCooperativeLobby = false;        // else he would enter the temple's hall, where no party waits for him
    LeaveStage::Now();
}

void LeaveStage::Ask() {
    if (WouldLeaveParty()) return PartyOrders::ConfirmReturnToVillage(LeaveWithoutParty);
    auto leaving = Mode::Now().leaveQuestionText;
    DynamicYesNoConfirmationScreen::Ask(leaving ? leaving() : "Leave this stage?", ReturnToVillage);
}

void LeaveStage::ReturnToVillage() {
    if (IsWithParty() && PartyLink::ShowCheckPartyLeave) return PartyLink::ShowCheckPartyLeave(LeaveWithoutParty);
    RemovePickedUpGold();
    Now();
}
