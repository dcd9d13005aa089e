#include "game/ui/PartyOrders.h"

#include "game/core/records/PartyState.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Party.h"
#include "game/core/text/Localization.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

bool PartyOrders::MayChooseDestination() {
    if (PartyLink::partyState != PartyState::MEMBER) return true;
    DynamicErrorScreen::Say("Only party leaders can be selected.");
    return false;
}

static bool RequireToBeAlone(bool isAlone) {
    if (!isAlone) DynamicErrorScreen::Say("You can't proceed with the party status.");
    return isAlone;
}
bool PartyOrders::MayOpenSoloPanel() { return RequireToBeAlone(PartyLink::memberCount() < 2); }
bool PartyOrders::MayEnterSoloMode() {
    return RequireToBeAlone(PartyLink::partyState == PartyState::NONE || PartyLink::LeavePartyIfAlone());
}

// Forgets the party when another character is chosen, because that character's party may have the same number.
static const bool partyToLeaveResetRegistered = ResetOnCharacterChange(PartyOrders::partyToLeave);

void PartyOrders::ConfirmSoloPanel(std::function<void()> open) {
    auto question = DynamicYesNoConfirmationScreen::Ask("", [open = std::move(open)] {
        partyToLeave = GameInformation::PartyID;
        open();
    });
    question->InitializeMessage("If you leave the lobby, you will leave the party.", "Are you sure you want to move?");
}

// Asks whether to leave the party. The question shows two lines: where the player would go, and what he would lose.
static Ref<DynamicYesNoConfirmationScreen> AskToLeaveParty(std::function<void()> onConfirmed, const char* place,
                                                           const char* cost) {
    if (!PartyLink::ShowCheckPartyLeave) return {};
    PartyLink::ShowCheckPartyLeave(std::move(onConfirmed));
    auto question = UIScreenManager::Instance()->Open<DynamicYesNoConfirmationScreen>("DynamicYesNoConfirmationPanel");
    if (question) question->InitializeMessage(place, cost);
    return question;
}
void PartyOrders::ConfirmReturnToVillage(std::function<void()> onConfirmed) {
    AskToLeaveParty(std::move(onConfirmed), "Do you wish to move to lobby?",
                    "If you do this, you will be withdrawn from the party.");
}
void PartyOrders::ConfirmMoveToTempleHall(std::function<void()> onConfirmed) {
    auto question = AskToLeaveParty(std::move(onConfirmed), "Do you wish to move to cooperative lobby?",
                                    "You'll leave this party. Start a new one there and invite your friends.");
    if (!question) return;
    question->OnClickYesButton = [leave = question->OnClickYesButton] {
        Send(AwaitCall);  // before he leaves the party: later nobody would get it
        leave();
    };
}

void PartyOrders::Send(Order order, int value) {
    if (PartyLink::partyState == PartyState::MASTER && PartyLink::EmitPartyWroldMapControl)
        PartyLink::EmitPartyWroldMapControl(order, value);
}

std::string PartyOrders::WaitText(bool isLeaderConnected) {
    if (PartyLink::partyState != PartyState::MEMBER) return "";
    return Localization::Localize(isLeaderConnected ? "tParty_waitchoice" : "Connecting...");
}
