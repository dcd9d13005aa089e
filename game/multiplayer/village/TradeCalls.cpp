#include "game/multiplayer/village/TradeCalls.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/draw/Screen.h"
#include "engine/net/events/EventClient.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/SceneView.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/records/ChatLink.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Party.h"
#include "game/core/text/Localization.h"
#include "game/economy/trade/DirectTrade.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/items/companions/PetItem.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/multiplayer/players/PhotonNetworkMovement.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(TradeCalls, Component, tradeWindow, tradeOptions)
CALLS(TradeCalls, OnOpenTradeOptions, OnCloseTradeOptions, OnSendPMClick, OnInitiateTradeClick)
OWNER_CALLS(TradeCalls, SendTradeActivity, OpenCloseListing)
PEER_CALLS(TradeCalls, InitiateTradeWithPlayer, PartyMessage, ReceiveAddCompanionData)

static const RoomPlayer* Caller() { return RoomClient::Game().FindPlayer(RoomClient::Game().ActorOfRunningCall()); }

static void Forget(const std::string& name) {
    int listed = otherPlayerListingName.IndexOf(name);
    if (listed < 0) return;
    otherPlayerListingName.RemoveAt(listed);
    if (listed < otherPlayerListing.Count()) otherPlayerListing.RemoveAt(listed);
}

void TradeCalls::SendTradeActivity(std::string words) {
    auto view = node->Get<NetworkView>();
    auto* owner = view->client->FindPlayer(view->owner);
    if (!owner || IsBlocked(owner->name)) return;
    Forget(owner->name);
    announcerName = owner->name;
    otherPlayerListingName.Add(owner->name);
    otherPlayerListing.Add(ToCleanSingleLine(words));
    tradeWindow->SetActive(true);
    UIScreenManager::Redraw();
}

// Removes the announcement of a player who has left the room.
void TradeCalls::OnDestroyed() {
    if (announcerName.empty()) return;
    Forget(announcerName);
    if (UIScreenManager::isInstance()) UIScreenManager::Redraw();
}

// A player can only change his own sign, so the id must be that of the object through which the call came.
void TradeCalls::OpenCloseListing(int functionType, int viewID) {
    constexpr int hide = 0, show = 1;
    auto view = node->Get<NetworkView>();
    if (viewID != view->id) return;
    if (functionType == show) tradeWindow->SetActive(true);
    if (functionType != hide) return;
    tradeWindow->SetActive(false);
    if (auto* owner = view->client->FindPlayer(view->owner)) Forget(owner->name);
    UIScreenManager::Redraw();
}

void TradeCalls::InitiateTradeWithPlayer(int, int, int, std::string) {
    const RoomPlayer* inviter = Caller();
    if (!inviter || IsBlocked(inviter->name)) return;
    if (UIScreenManager::Instance()->IsVisible("MyPlayerTradePanel"))
        return RoomClient::Game().Call(myPhotonView, "PartyMessage", *inviter,
                                       {Format(Localization::Localize("{0} has refused to trade."), FinalUsername)});
    if (LobbyGenerator::isInstance())
        TopNotificationManager::ShowText(
            Format(Localization::Localize("{0} has invited you to trade."), inviter->name));
}

// The sender's game says that he refuses to trade, leads the party now, or declines an invitation to one. Only this
// game's own words are shown, so that nobody can pose as the game.
void TradeCalls::PartyMessage(std::string text) {
    const RoomPlayer* sender = Caller();
    if (!sender || sender->name.empty() || IsBlocked(sender->name)) return;
    constexpr const char *refuses = "{0} has refused to trade.", *leads = "{0} became the party leader.";
    if (text == Format(Localization::Localize(refuses), sender->name))
        TopNotificationManager::Say(refuses, sender->name);
    else if (sender->name == partyMasterName || text == Format(Localization::Localize(leads), sender->name))
        TopNotificationManager::Say(leads, sender->name);
    else
        PartyManager::Instance().OnInvitationDeclined(sender->name);
}

// --- The menu of another player's sign

// Characters appear after the scene was translated, so the texts on their signs are translated here.
void TradeCalls::OnFirstFrame() {
    if (tradeOptions) Localization::Translate(*tradeOptions);
}
void TradeCalls::OnFrame() {
    constexpr double between = .5;
    if (!tradeWindow || !tradeWindow->IsActiveIgnoringParents() || tradeOptions->IsActiveIgnoringParents()) return;
    secondsUntilSignCheck -= Time::unscaledDelta;
    if (secondsUntilSignCheck > 0) return;
    secondsUntilSignCheck = between;
    MoveSignToTappablePlace();
}

// Puts the sign beside the name, or beside the body if the village's buttons cover it there.
void TradeCalls::MoveSignToTappablePlace() {
    constexpr Vec2 places[] = {{-170, 20}, {110, -190}, {-110, -190}, {240, -190}};
    auto isReached = [&](std::size_t at) {
        tradeWindow->SetAnchoredPosition(places[at]);
        tradeOptions->SetAnchoredPosition(at ? Vec2{160, 0} : Vec2{0, -130});
        constexpr float half = 30;  // half the sign's width
        Vec2 middle = SceneView::MiddleOnScreen(*tradeWindow);
        return middle.x > half && middle.x < screenWidth - half && SceneView::At(middle).node == tradeWindow;
    };
    if (isReached(place)) return;
    for (std::size_t at = 0; at < std::size(places); at++)
        if (isReached(at)) {
            place = at;
            return;
        }
    isReached(place);  // a panel covers all places: the sign goes back to its last one
}

void TradeCalls::OnOpenTradeOptions() { tradeOptions->SetActive(!node->Get<NetworkView>()->IsMine()); }
void TradeCalls::OnCloseTradeOptions() { tradeOptions->SetActive(false); }

void TradeCalls::OnSendPMClick() {
    OnCloseTradeOptions();
    SoundManager::PlayButtonTapSFX();
    ChatLink::StartWhisperTo(node->Get<PhotonNetworkMovement>()->playerName);
}

void TradeCalls::Invite(const std::string& name) {
    if (OnClickTrade)  // the last request is not answered yet
        return TopNotificationManager::ShowText(Localization::Localize("I asked for a deal."));
    auto& players = RoomClient::Game().Players();
    bool isHere =
        std::any_of(players.begin(), players.end(), [&](auto& one) { return !one.isLocal && one.name == name; });
    if (!isHere || !DirectTrade::Invite(name)) DynamicErrorScreen::Say("Player not available for trade.");
}

void TradeCalls::OnInitiateTradeClick() {
    auto view = node->Get<NetworkView>();
    OnCloseTradeOptions();
    auto* owner = view->IsMine() ? nullptr : view->client->FindPlayer(view->owner);
    if (owner) Invite(owner->name);
}

// --- Companions in a trade

static PetItem Companion(const std::vector<std::string>& told) {
    PetItem pet;
    pet.itemID = ParseInt(told[0]);
    pet.petName = told[1];
    if (!ParseEnum(told[2], pet.petGrade)) LogError("A companion in a trade has the grade " + told[2]);
    pet.petStrengthenLevel = ParseInt(told[3]);
    pet.petMaxStrengthenLevel = ParseInt(told[4]);
    pet.petSkillName = told[5];
    pet.petMaxHP = ParseDouble(told[6]);
    pet.petDefense = ParseDouble(told[7]);
    pet.petCritRate = float(ParseDouble(told[8]));
    pet.petCritDamageMultiplier = float(ParseDouble(told[9]));
    pet.petAttackMin = ParseDouble(told[10]);
    pet.petAttackMax = ParseDouble(told[11]);
    return pet;
}

void TradeCalls::ReceiveAddCompanionData(std::vector<std::string> companionData, int functionType) {
    constexpr std::size_t fields = 12;
    constexpr int offers = 0, takesBack = 1;
    const RoomPlayer* partner = Caller();
    bool trades = partner && Trading && (partner->name == TraderTargetName || partner->name == TradeInviteName);
    if (!offered || !trades || companionData.size() != fields) return;
    PetItem told = Companion(companionData);
    if (functionType == offers) {
        auto free = std::find(offered->begin(), offered->end(), nullptr);
        if (free != offered->end()) *free = std::make_shared<PetItem>(std::move(told));
    } else if (functionType == takesBack)
        for (auto& place : *offered)
            if (place && place->itemID == told.itemID && place->petName == told.petName) place = nullptr;
    std::stable_partition(offered->begin(), offered->end(), [](auto& place) { return place != nullptr; });
}
