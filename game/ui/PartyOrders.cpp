#include "game/ui/PartyOrders.h"

#include "game/core/records/PartyState.h"
#include "game/core/runtime/Endings.h"
#include "game/core/state/Party.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

bool PartyOrders::MayChoose() {
    if (PartyLink::partyState != PartyState::MEMBER) return true;
    DynamicErrorScreen::Say("Only party leaders can be selected.");
    return false;
}

bool PartyOrders::MayGoAlone() {
    if (PartyLink::partyState == PartyState::NONE) return true;
    DynamicErrorScreen::Say("You can't proceed with the party status.");
    return false;
}

static const bool givenUpEnds = EndsWithCharacter(PartyOrders::givenUp);  // the next one's may bear the same number

void PartyOrders::OfferDoor(std::function<void()> open) {
    auto question = DynamicYesNoConfirmationScreen::Ask("", [open = std::move(open)] {
        givenUp = GameInformation::PartyID;
        open();
    });
    question->InitializeMessage("If you leave the lobby, you will leave the party.", "Are you sure you want to move?");
}

void PartyOrders::OfferHome(std::function<void()> then) {
    if (!PartyLink::ShowCheckPartyLeave) return;
    PartyLink::ShowCheckPartyLeave(std::move(then));
    if (auto question = UIScreenManager::Instance()->Open<DynamicYesNoConfirmationScreen>(
            "DynamicYesNoConfirmationPanel"))  // the game may ask by itself: first what it is about
        question->InitializeMessage("Do you wish to move to lobby?",
                                    "If you do this, you will be withdrawn from the party.");
}

void PartyOrders::Send(Order order, int value) {
    if (PartyLink::partyState == PartyState::MASTER && PartyLink::EmitPartyWroldMapControl)
        PartyLink::EmitPartyWroldMapControl(order, value);
}
