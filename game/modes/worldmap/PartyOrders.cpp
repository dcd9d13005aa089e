#include "game/modes/worldmap/PartyOrders.h"

#include "game/core/records/PartyState.h"
#include "game/ui/DynamicErrorScreen.h"

bool PartyOrders::MayChoose() {
    if (PartyLink::partyState != PartyState::MEMBER) return true;
    DynamicErrorScreen::Say("Only party leaders can be selected.");
    return false;
}

void PartyOrders::Send(Order order, int value) {
    if (PartyLink::partyState == PartyState::MASTER && PartyLink::EmitPartyWroldMapControl)
        PartyLink::EmitPartyWroldMapControl(order, value);
}
