#include "game/multiplayer/village/TradeCalls.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/draw/Screen.h"
#include "engine/net/events/EventClient.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Graphics.h"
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

static void RemoveAnnouncement(const std::string& player) {
    const int index = otherPlayerListingName.IndexOf(player);
    if (index < 0) return;
    otherPlayerListingName.RemoveAt(index);
    if (index < otherPlayerListing.Count()) otherPlayerListing.RemoveAt(index);
}

void TradeCalls::SendTradeActivity(std::string words) {
    auto view = node->Get<NetworkView>();
    auto* owner = view->client->FindPlayer(view->owner);
    if (!owner || IsBlocked(owner->name)) return;
    RemoveAnnouncement(owner->name);  // the one before
    announcerName = owner->name;
    otherPlayerListingName.Add(owner->name);
    otherPlayerListing.Add(ToCleanSingleLine(words));
    tradeWindow->SetActive(true);
    UIScreenManager::Redraw();
}

// Removes the announcement of a player who has left the room.
void TradeCalls::OnDestroyed() {
    if (announcerName.empty()) return;
    RemoveAnnouncement(announcerName);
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
    if (auto* owner = view->client->FindPlayer(view->owner)) RemoveAnnouncement(owner->name);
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
    const bool isAboutSender = text.find(sender->name) != text.npos;
    if (!isAboutSender) return;  // such as who has left the party: the server says so, too
    constexpr const char *refusesTrade = "{0} has refused to trade.", *leadsNow = "{0} became the party leader.";
    auto says = [&](const char* words) { return text == Format(Localization::Localize(words), sender->name); };
    const bool isLeader = sender->name == partyMasterName;  // his game may have another language
    if (says(refusesTrade))
        TopNotificationManager::Say(refusesTrade, sender->name);
    else if (isLeader || says(leadsNow))
        TopNotificationManager::Say(leadsNow, sender->name);
    else
        PartyManager::Instance().OnInvitationDeclined(sender->name);
}

// --- The menu of another player's sign

// Characters appear after the scene was translated, so the texts on their signs are translated here.
void TradeCalls::OnFirstFrame() {
    if (tradeOptions) Localization::Translate(*tradeOptions);
}
void TradeCalls::OnFrame() {
    constexpr double secondsBetweenChecks = .5;
    const bool hasSign = tradeWindow && tradeWindow->IsActiveIgnoringParents();
    if (!hasSign || tradeOptions->IsActiveIgnoringParents()) return;  // it stays where it is while its menu is open
    secondsUntilSignCheck -= Time::unscaledDelta;
    if (secondsUntilSignCheck > 0) return;
    secondsUntilSignCheck = secondsBetweenChecks;
    MoveSignToFreePlace();
}

// Beside the name, before the body, and around it.
constexpr Vec2 signPlaces[] = {{-170, 20}, {0, -230}, {110, -190}, {-110, -190}, {240, -190}};

void TradeCalls::MoveSignTo(std::size_t place) {
    tradeWindow->SetAnchoredPosition(signPlaces[place]);
    const bool isAtRight = SceneView::MiddleOnScreen(*tradeWindow).x > screenWidth / 2;
    const Vec2 menuUnderSign{0, -130}, menuTowardsMiddle{isAtRight ? -160.f : 160.f, 0};
    tradeOptions->SetAnchoredPosition(place == 0 ? menuUnderSign : menuTowardsMiddle);
}

// Whether the sign hangs at the name of another player, who would seem to be the trader.
bool TradeCalls::IsSignAtOtherName() const {
    const Vec2 halfSign = tradeWindow->Size() * .5f;
    for (auto& character : Node::FindComponents<PhotonNetworkMovement>()) {
        const Text& name = *character->playerNameTextMeshWhite;
        const Vec3 away = tradeWindow->ToLocal(SceneView::MiddleInWorld(*name.node));
        const bool isBeside = std::fabs(away.x) > halfSign.x + name.PreferredWidth() / 2;
        if (character->node != node && !isBeside && std::fabs(away.y) < halfSign.y) return true;
    }
    return false;
}

bool TradeCalls::IsSignFree() const {
    constexpr float halfWidth = 30;
    const Vec2 middle = SceneView::MiddleOnScreen(*tradeWindow);
    const bool isOnScreen = middle.x > halfWidth && middle.x < screenWidth - halfWidth;
    return isOnScreen && SceneView::At(middle).node == tradeWindow && !IsSignAtOtherName();
}

// Leaves the sign where it is if nothing covers it, such as the village's buttons. Otherwise takes the first free
// place.
void TradeCalls::MoveSignToFreePlace() {
    MoveSignTo(signPlace);
    if (IsSignFree()) return;
    for (std::size_t place = 0; place < std::size(signPlaces); place++) {
        MoveSignTo(place);
        if (!IsSignFree()) continue;
        signPlace = place;
        return;
    }
    MoveSignTo(signPlace);  // a panel covers all places: the sign goes back to its last one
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
    const bool isHere = std::ranges::any_of(RoomClient::Game().Players(),
                                            [&](auto& player) { return !player.isLocal && player.name == name; });
    const bool isInvited = isHere && DirectTrade::Invite(name);
    if (!isInvited) DynamicErrorScreen::Say("Player not available for trade.");
}

void TradeCalls::OnInitiateTradeClick() {
    auto view = node->Get<NetworkView>();
    OnCloseTradeOptions();
    auto* owner = view->IsMine() ? nullptr : view->client->FindPlayer(view->owner);
    if (owner) Invite(owner->name);
}

// --- Companions in a trade

static PetItem ReadCompanion(const std::vector<std::string>& fields) {
    PetItem pet;
    pet.itemID = ParseInt(fields[0]);
    pet.petName = fields[1];
    if (!ParseEnum(fields[2], pet.petGrade)) LogError("A companion in a trade has the grade " + fields[2]);
    pet.petStrengthenLevel = ParseInt(fields[3]);
    pet.petMaxStrengthenLevel = ParseInt(fields[4]);
    pet.petSkillName = fields[5];
    pet.petMaxHP = ParseDouble(fields[6]);
    pet.petDefense = ParseDouble(fields[7]);
    pet.petCritRate = float(ParseDouble(fields[8]));
    pet.petCritDamageMultiplier = float(ParseDouble(fields[9]));
    pet.petAttackMin = ParseDouble(fields[10]);
    pet.petAttackMax = ParseDouble(fields[11]);
    return pet;
}

void TradeCalls::ReceiveAddCompanionData(std::vector<std::string> companionData, int functionType) {
    constexpr std::size_t fieldCount = 12;
    constexpr int offers = 0, takesBack = 1;
    const RoomPlayer* caller = Caller();
    const bool isPartner = caller && Trading && (caller->name == TraderTargetName || caller->name == TradeInviteName);
    if (!offered || !isPartner || companionData.size() != fieldCount) return;
    PetItem companion = ReadCompanion(companionData);
    if (functionType == offers) {
        auto freeSlot = std::ranges::find(*offered, nullptr);
        if (freeSlot != offered->end()) *freeSlot = std::make_shared<PetItem>(std::move(companion));
    } else if (functionType == takesBack)
        for (auto& slot : *offered)
            if (slot && slot->itemID == companion.itemID && slot->petName == companion.petName) slot = nullptr;
    // The free slots come last.
    std::stable_partition(offered->begin(), offered->end(), [](auto& slot) { return slot != nullptr; });
}
