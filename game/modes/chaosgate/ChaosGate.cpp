// The way into the chaos gate: a single run is free, one that repeats by itself costs 30 diamonds.
#include "game/modes/chaosgate/ChaosGate.h"

#include "game/core/records/PartyState.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/flow/Ways.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PartyOrders.h"

using namespace GameInformation;

void ChaosGate::StartFight() {
    englishMapName = "Chaos Gate";
    StageAvailable = stage;
    Ways::To("Forest", ForestType::CHAOSGATE);
}

// Returns whether the server lets the player in; otherwise he has read why not. A single run is free. For repeated ones
// the server takes diamonds, and tells how many are left.
static TaskOf<bool> AskToEnter(ChaosGate::Runs runs) {
    const bool wantsRepeats = runs == ChaosGate::Repeated;
    const Answer answer = co_await Ask(
        {.script = "UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina",
         .root = "CharacterUseStamina",
         .form = {
             {"stage", std::to_string(ChaosGate::stage)}, {"use", "0"}, {"infinityMode", wantsRepeats ? "1" : "0"}}});
    if (!answer) co_return false;
    if (answer.data.HasKey("Gem")) SetPlayerGem(answer.data["Gem"].AsInt());
    co_return true;
}

static void LeaveParty() {
    if (PartyLink::partyState == PartyState::NONE) return;
    const bool hasLeft = PartyLink::LeavePartyIfAlone();
    if (!hasLeft) PartyLink::EmitLeaveParty();
}

static Task PayAndStart(ChaosGate::Runs runs) {
    CompanionTeam::Save();
    OnReplayButtonClick = false;  // this run is no replay of a stage
    const int gemsBefore = playerGem;
    const bool mayEnter = co_await AskToEnter(runs);
    if (!mayEnter) co_return;
    const bool hasPaid = playerGem != gemsBefore;  // only repeated runs cost diamonds
    chaosAutoPlayOn = runs == ChaosGate::Repeated && hasPaid;
    if (chaosAutoPlayOn) SetisAutoPlay(true);
    LeaveParty();  // nobody comes along
    ChaosGate::StartFight();
}
Task ChaosGate::Enter(Runs runs) {
    bool isAlone = PartyLink::memberCount() < 2;
    if (!isAlone && !co_await DynamicYesNoConfirmationScreen::AskYesNo(PartyOrders::leavePartyWarning)) co_return;
    co_await Ways::RunDetached(PayAndStart(runs));
}
