// Asks whether to leave the party for something that the player can only do alone.
#include "game/core/state/Party.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

static bool HasAgreedToLeave() {
    auto& screens = *UIScreenManager::Instance();
    return GameInformation::PartyID == PartyOrders::partyToLeave &&
           (screens.IsVisible("ChannelSelectPanel") || screens.IsVisible("PortalPanel"));
}

void PartyManager::ShowCheckPartyLeave(std::function<void()> onConfirmed) {
    if (PartyLink::memberCount() < 2 || HasAgreedToLeave())
        return void(Instance().EmitLeaveParty(std::move(onConfirmed)));
    DynamicYesNoConfirmationScreen::Ask(PartyOrders::leavePartyWarning,
                                        [then = std::move(onConfirmed)] { Instance().EmitLeaveParty(then); });
}
