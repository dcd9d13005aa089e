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

static Task Pay(ChaosGate::Runs runs) {
    const bool wantsRepeats = runs == ChaosGate::Repeated;
    CompanionTeam::Save();
    OnReplayButtonClick = false;  // this run is no replay of a stage
    const int gemsBefore = playerGem;
    Answer paid = co_await Ask(
        {.script = "UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina",
         .root = "CharacterUseStamina",
         .form = {
             {"stage", std::to_string(ChaosGate::stage)}, {"use", "0"}, {"infinityMode", wantsRepeats ? "1" : "0"}}});
    if (!paid) co_return;
    if (paid.data.HasKey("Gem")) SetPlayerGem(paid.data["Gem"].AsInt());
    const bool hasPaidForRepeats = wantsRepeats && playerGem != gemsBefore;
    chaosAutoPlayOn = hasPaidForRepeats;
    if (chaosAutoPlayOn) SetisAutoPlay(true);
    if (PartyLink::partyState != PartyState::NONE) {  // nobody comes along
        const bool hasLeft = PartyLink::LeavePartyIfAlone();
        if (!hasLeft) PartyLink::EmitLeaveParty();
    }
    ChaosGate::StartFight();
}
Task ChaosGate::Enter(Runs runs) {
    bool isAlone = PartyLink::memberCount() < 2;
    if (!isAlone && !co_await DynamicYesNoConfirmationScreen::AskYesNo(PartyOrders::leavePartyWarning)) co_return;
    co_await Ways::RunDetached(Pay(runs));
}
