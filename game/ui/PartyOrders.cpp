#include "game/ui/PartyOrders.h"

#include "game/core/records/PartyState.h"
#include "game/ui/DynamicErrorScreen.h"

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

void PartyOrders::Send(Order order, int value) {
    if (PartyLink::partyState == PartyState::MASTER && PartyLink::EmitPartyWroldMapControl)
        PartyLink::EmitPartyWroldMapControl(order, value);
}
