#include "game/multiplayer/village/TradeCalls.h"

#include "engine/data/Format.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Party.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(TradeCalls, Component, tradeWindow)
CALLS(TradeCalls, OnInitiateTradeClick)
OWNER_CALLS(TradeCalls, OpenCloseListing)
PEER_CALLS(TradeCalls, InitiateTradeWithPlayer, PartyMessage)

static const RoomPlayer* Caller() { return RoomClient::Game().ByActor(RoomClient::Game().Caller()); }
static bool Blocked(const std::string& name) {
    return std::any_of(ChatBlockList.begin(), ChatBlockList.end(), [&](auto& one) { return one.name == name; });
}

// Only one's own sign: whose it is says the object that the call came through.
void TradeCalls::OpenCloseListing(int functionType, int viewID) {
    constexpr int hide = 0, show = 1;
    auto view = node->Get<NetworkView>();
    if (viewID != view->id) return;
    if (functionType == show) tradeWindow->SetActive(true);
    if (functionType != hide) return;
    tradeWindow->SetActive(false);
    auto* owner = view->client->ByActor(view->owner);
    int listed = owner ? otherPlayerListingName.IndexOf(owner->name) : -1;
    if (listed < 0) return;
    otherPlayerListingName.RemoveAt(listed);
    if (listed < otherPlayerListing.Count()) otherPlayerListing.RemoveAt(listed);
}

void TradeCalls::InitiateTradeWithPlayer(int, int, int, std::string) {
    const RoomPlayer* inviter = Caller();
    if (!inviter || Blocked(inviter->name)) return;
    if (UIScreenManager::Instance()->IsVisible("MyPlayerTradePanel"))
        return RoomClient::Game().Call(myPhotonView, "PartyMessage", *inviter,
                                       {Format(Localization::Localize("{0} has refused to trade."), FinalUsername)});
    if (LobbyGenerator::isInstance())
        TopNotificationManager::Tell(Format(Localization::Localize("{0} has invited you to trade."), inviter->name));
}

void TradeCalls::PartyMessage(std::string text) {
    if (const RoomPlayer* sender = Caller(); sender && !Blocked(sender->name)) TopNotificationManager::Tell(text);
}

void TradeCalls::OnInitiateTradeClick() {
    auto view = node->Get<NetworkView>();
    if (view->IsMine()) return;
    if (auto* owner = view->client->ByActor(view->owner))
        view->client->Call(view, "InitiateTradeWithPlayer", *owner,
                           {CharacterPlayer, UserIDRandNumber, playerViewID, FinalUsername});
}
