#include "game/economy/trade/DirectTrade.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "engine/text/PlayerText.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/economy/trade/Offer.h"
#include "game/economy/trade/TradeWindows.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/ServerFunction.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Invitation.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using Error = ServerFunction::Error;
using enum TradeSide::Readiness;

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static const std::string& PartnerName() {
    return TradeInviteName == FinalUsername ? TraderTargetName : TradeInviteName;
}

int TradeSide::Count(const Thing& thing) const {
    int count = 0;
    for (auto& offered : things)
        if (offered == thing) count += offered.Count();
    return count;
}

// --- Ending a trade

constexpr const char* panels[] = {
    "TradePlayerResponsePanel", "TradeItemInfoPanel",   "TradeCompanionInfoPanel", "TradeQuantityPanel",
    "MyPlayerTradePanel",       "InventorySystemPanel", "TradeChatPanel",          "OtherPlayerTradeReceieverPanel"};

static void MarkBagsStale() {
    int bags = 0;
    for (int kind : {ItemSlot::Weapon, ItemSlot::Armor, ItemSlot::Consumable, ItemSlot::Material})
        bags |= InventoryDataHandler::Instance().BagForKind(kind).requestBit;
    InventoryDataHandler::Instance().MarkBagsStale(bags);
}

void DirectTrade::End(const std::string& why) {
    bool wasOpen = std::exchange(Trading, false);
    OnClickTrade = awaitsOfferChange = false;
    TradeIDNord = 0;
    TraderTargetName.clear();
    TradeInviteName.clear();
    own = {};
    other = {};
    talk.clear();
    if (wasOpen && UIScreenManager::isInstance()) {
        for (auto* panel : panels) Manager().ForceHide(panel);
        auto& stillOpen = Manager().GetActiveScreenList();
        if (!stillOpen.empty()) stillOpen[0]->CloseRun();  // the village shows its buttons again
        MarkBagsStale();
        UIScreenManager::Redraw();
    }
    if (!why.empty()) DynamicErrorScreen::Say(why);
}

static bool HasFailed(const JSONNode& message) { return message["retCode"].AsInt() <= 0; }
static void ShowFailure(const JSONNode& message, const char* what) {
    int code = message["retCode"].AsInt();
    LogError(Format("Trade retCode Error::::::::: {0}", code));
    DynamicErrorScreen::Say(what + std::to_string(code));
}
static bool EndIfFailed(const JSONNode& message, const char* what) {
    if (!HasFailed(message)) return false;
    DirectTrade::End();
    ShowFailure(message, what);
    return true;
}

// --- Requests

constexpr const char* connectionProblem = "The connection with the other person is unstable. Please try again.";

static void Send(const char* event, JsonValue request = {}) {
    request["tradeId"] = TradeIDNord;
    if (!EventClient::Game().Emit(event, request.Text())) DirectTrade::End(connectionProblem);
}

static int answerCount = 0;         // how many the server has sent
static void CoverUntilAnswered() {  // takes no taps until then
    Connecting::CoverUntil([countBefore = answerCount] { return answerCount != countBefore; });
}
static void SendRequest(const char* event, JsonValue request) {  // for what the player has tapped for, and waits for
    Send(event, std::move(request));
    CoverUntilAnswered();
}
// Whether the event answers this player. The server also tells him what his partner does.
static bool IsAnswer(std::string_view event, const JSONNode& message) {
    if (event == "TRADE_INVITE") return message["invite"].AsText() == FinalUsername;
    return !Trading || (event != "TRADE_CHAT" && message["target"].AsText() != PartnerName());
}

bool DirectTrade::Invite(const std::string& name) {
    JsonValue request;
    request["target"] = name;
    const bool isSent = EventClient::Game().Emit("TRADE_INVITE", request.Text());
    if (isSent) CoverUntilAnswered();
    return isSent;
}
void DirectTrade::AnswerInvitation(bool accepts) {
    JsonValue request;
    request["invite"] = TradeInviteName;
    if (accepts) {
        request["inviteGender"] = InviteGender;
        return SendRequest("TRADE_INVITE_ACCEPT", request);
    }
    request["target"] = TraderTargetName;
    request["leave"] = 0;
    Send("TRADE_INVITE_CANCEL", request);
}
static void SendOfferChange(const char* event, JsonValue request) {
    DirectTrade::awaitsOfferChange = true;
    SendRequest(event, std::move(request));
}
void DirectTrade::AddToOffer(const Thing& thing, int count) {
    if (!awaitsOfferChange) SendOfferChange("TRADE_ADDITEM", Offer::ThingToJson(thing, count));
}
void DirectTrade::RemoveFromOffer(const Thing& thing, int count) {
    if (awaitsOfferChange) return;
    JsonValue request;
    request["me"] = FinalUsername;
    request["itemID"] = thing.Id();
    request["itemCount"] = count;
    request["inventoryType"] = Offer::TradeTypeOf(thing);
    // Tells which part of a stack is meant, because one stack may be offered in several parts.
    request["partCount"] = thing.Count();
    SendOfferChange("TRADE_DELETEITEM", request);
}
void DirectTrade::SetOfferedGold(std::int64_t gold) {
    gold = std::clamp<std::int64_t>(gold, 0, PlayerGold());
    if (gold == own.gold) return;  // otherwise the partner would have to be ready again, though nothing has changed
    JsonValue request;
    request["gold"] = std::to_string(gold);
    SendRequest("TRADE_GOLD", request);
}
static bool isWithdrawn = false;  // the last tap of this player has taken back that he is ready
static double readyTappedAt = 0;  // when this player last tapped "Ready", in seconds of `Time::RealSecondsSinceStart`
void DirectTrade::SetReadiness(TradeSide::Readiness readiness) {
    isWithdrawn = readiness == NotReady;
    if (readiness == Ready) readyTappedAt = Time::RealSecondsSinceStart();
    JsonValue request;
    request["ready"] = int(readiness);
    if (readiness != Confirmed) return SendRequest("TRADE_SETREADY", request);
    request["me"] = FinalUsername;
    Send("TRADE_SETREADY", request);  // the last question says itself that the player waits
}
// A server may not answer if it has already ended the trade, such as after a lost connection.
static Task EndUnanswered(int trade) {
    constexpr double maxSeconds = 15;
    co_await RealSeconds(maxSeconds);
    if (Trading && TradeIDNord == trade) DirectTrade::End(connectionProblem);
}
void DirectTrade::Leave(bool connectionWasLost) {
    JsonValue request;
    request["photon"] = int(connectionWasLost);
    Send("TRADE_EXIT", request);
    CoroutineHandler::Instance()->RunCoroutine(EndUnanswered(TradeIDNord));
}

constexpr std::size_t maxChatLines = 25;
static void AddChatLine(const std::string& line) {
    static int number = 0;
    number++;
    DirectTrade::talk.push_back({number, line});
    if (DirectTrade::talk.size() > maxChatLines) DirectTrade::talk.pop_front();
    UIScreenManager::Redraw();
}
bool DirectTrade::Say(const std::string& words) {
    std::string line = ToCleanSingleLine(words);
    JsonValue request;
    request["target_user"] = PartnerName();
    request["msg"] = line;
    if (line.empty() || !EventClient::Game().Emit("TRADE_CHAT", request.Text())) return false;
    AddChatLine("<color=#9BE08A>" + EscapeTags(FinalUsername) + "</color> : " + EscapeTags(line));
    return true;
}

// --- Invitations

// The server ends an invitation. If no word of that comes, the player can invite others after a while all the same.
static Task ForgetUnanswered(int invitation) {
    constexpr double maxSeconds = 20;
    co_await Until([ends = Time::RealSecondsSinceStart() + maxSeconds] {
        return Time::RealSecondsSinceStart() > ends || !EventClient::Game().IsOpen();
    });
    const bool isStillUnanswered = TradeIDNord == invitation && OnClickTrade;
    if (!isStillUnanswered) co_return;
    OnClickTrade = false;  // the player can invite others
    TopNotificationManager::Say("{0} hasn't accepted.", TraderTargetName);
}
static std::string WhyNotInvited(const JSONNode& message) {
    constexpr int trading = -101, otherTrades = -102;
    int code = message["retCode"].AsInt();
    if (code == otherTrades) return "상대방이 거래중 입니다.";
    if (code == trading) return "거래 진행중 입니다.";
    std::string why = message["why"].AsText();
    return why.empty() ? "Trade GetRoom Error, retCode : " + ToText(code) : why;
}
static void OnTradeInvitation(const JSONNode& message) {
    std::string invites = message["invite"].AsText(), target = message["target"].AsText();
    if (HasFailed(message)) {
        if (invites != FinalUsername) return;  // only the player who sent the invitation reads why
        OnClickTrade = false;
        return void(DynamicErrorScreen::Say(WhyNotInvited(message)));
    }
    TradeInviteName = invites;
    TraderTargetName = target;
    TradeIDNord = message["tradeId"].AsInt();
    InviteGender = message["inviteGender"].AsInt();
    bool hasInvited = target != FinalUsername;
    if (hasInvited) {
        OnClickTrade = true;
        CoroutineHandler::Instance()->RunCoroutine(ForgetUnanswered(TradeIDNord));
        return TopNotificationManager::ShowText(Localization::Localize("I asked for a deal."));
    }
    if (!Invitation::IsWelcome(invites)) return DirectTrade::AnswerInvitation(false);
    TradeInviter::Show(Format(Localization::Localize("{0} has invited you to trade."), EscapeTags(invites)));
}

// The members of a party look at the temple's panel together, but only their leader can start there.
static void CloseTemplePanelForParty() {
    constexpr int select = 0, closePanel = 0;
    const bool isLeader = PartyLink::partyState == PartyState::MASTER;
    if (isLeader && Manager().IsVisible("CooperativeDungeonStartPanel"))
        PartyLink::EmitCooperativeSelect(select, closePanel);
}
static void OpenTradeWindows() {
    CloseTemplePanelForParty();
    Manager().AllBack();  // otherwise another open panel could decide what can be taken from the bag
    // The bag opens first: otherwise its background would cover one side of the trade.
    for (auto* panel : {"InventorySystemPanel", "OtherPlayerTradeReceieverPanel", "MyPlayerTradePanel"})
        Manager().Show(panel);
}

static void OnInvitationAccepted(const JSONNode& message) {
    if (HasFailed(message)) return ShowFailure(message, "Trade OnAccept Error, retCode : ");
    TradeInviter::Hide();
    const bool isInVillage = Scenes::Active() == "Lobby";
    if (!isInVillage) {  // the player has left it while the answer was on its way
        DirectTrade::Leave();
        return DirectTrade::End();
    }
    Trading = true;
    OnClickTrade = false;
    InviteGender = message["inviteGender"].AsInt();
    otherTraderGender = message["targetGender"].AsInt();
    DirectTrade::own = {.name = FinalUsername};
    DirectTrade::other = {.name = PartnerName()};
    TopNotificationManager::Hide();
    OpenTradeWindows();
}

static std::string WhyCancelled(const JSONNode& message) {  // "": the player has refused himself
    bool hasLeftVillage = message["leave"].AsInt() == 1;
    if (!hasLeftVillage) return TradeInviteName == FinalUsername ? "{0} has refused to trade." : "";
    return message["who"].AsText() == FinalUsername
               ? "The transaction was canceled because you went out of the lobby."
               : "The other party left the lobby and the transaction was canceled.";
}
static void OnInvitationCancelled(const JSONNode& message) {
    if (!TradeIDNord) return;  // the trade has already ended in this player's game
    if (HasFailed(message)) return ShowFailure(message, "Trade Cancel Error, retCode : ");
    TradeInviter::Hide();
    std::string why = WhyCancelled(message);
    // He has read that nobody accepted if this event comes late: see `ForgetUnanswered`.
    const bool knowsIt = TradeInviteName == FinalUsername && !OnClickTrade;
    if (!why.empty() && !knowsIt) TopNotificationManager::Say(why, TraderTargetName);
    DirectTrade::End();
}

// --- Changes of what is offered

static TradeSide& SideChangedBy(const JSONNode& message) {
    TradeSide& side = message["target"].AsText() == FinalUsername ? DirectTrade::own : DirectTrade::other;
    side.changedAt = Time::RealSecondsSinceStart();
    return side;
}
static void ShowOfferChange(TradeSide& side) {
    bool isOwn = &side == &DirectTrade::own;
    if (isOwn) {  // the windows in which the player has made this change close
        DirectTrade::awaitsOfferChange = false;
        Manager().ForceHide("TradeItemInfoPanel");
        Manager().ForceHide("TradeQuantityPanel");
    }
    UIScreenManager::Redraw();
}

static void OnThingAdded(const JSONNode& message) {
    if (!Trading || EndIfFailed(message, "Trade AddItem Error, retCode : ")) return;
    TradeSide& side = SideChangedBy(message);
    if (Thing thing = Offer::Read(message["itemData"]); thing && side.things.Count() < DirectTrade::places)
        side.things.Add(thing);
    ShowOfferChange(side);
}
static void OnThingRemoved(const JSONNode& message) {
    if (!Trading || EndIfFailed(message, "Trade ItemRemove Error, retCode : ")) return;
    TradeSide& side = SideChangedBy(message);
    side.things.clear();
    JSONNode left = message["itemList"];
    for (int i = 0; i < std::min(left.Count(), DirectTrade::places); i++)
        if (Thing thing = Offer::Read(left[i])) side.things.Add(thing);
    ShowOfferChange(side);
}
static void OnGoldChanged(const JSONNode& message) {
    if (!Trading || EndIfFailed(message, "Trade GlodChange Error, retCode : ")) return;
    SideChangedBy(message).gold = message["gold"].AsLong();
    UIScreenManager::Redraw();
}

// --- Ready, confirmed, exchanged

// How many potions and materials are offered, by type and id.
using Stacks = std::map<std::pair<int, int>, int>;
static Stacks CountStacks(const JSONNode& list) {
    Stacks stacks;
    for (int i = 0; i < list.Count(); i++)
        if (int type = list[i]["inventoryType"].AsInt(); type == Offer::Potion || type == Offer::Material)
            stacks[{type, list[i]["itemID"].AsInt()}] += list[i]["itemCount"].AsInt();
    return stacks;
}
static Stacks CountStacks(const TradeSide& side) {
    Stacks stacks;
    for (auto& thing : side.things)
        if (!thing.Piece()) stacks[{Offer::TradeTypeOf(thing), thing.Id()}] += thing.Count();
    return stacks;
}

// Whether the server counts as many of each own stack. Its list may also hold what the partner offers.
static bool AgreesWithOwnOffer(const JSONNode& list) {
    const Stacks told = CountStacks(list);
    return std::ranges::all_of(CountStacks(DirectTrade::own), [&told](auto& stack) {
        auto found = told.find(stack.first);
        return found == told.end() || found->second == stack.second;
    });
}

constexpr const char* lastQuestion = "TradePlayerResponsePanel";
static void AskLastQuestion() {
    auto &own = DirectTrade::own, &other = DirectTrade::other;
    if (Manager().IsVisible(lastQuestion)) return;
    bool isEmpty = own.things.empty() && other.things.empty() && !own.gold && !other.gold;
    if (!isEmpty) return void(Manager().Show(lastQuestion));
    own.ready = other.ready = NotReady;
    DynamicErrorScreen::Say("You must register an item or gold.");
}
// Whether the partner's offer was already on this player's screen when he tapped "Ready". The server can't know that.
static bool WasReadyForThisOffer() {
    constexpr double secondsToSee = .5;
    return readyTappedAt > DirectTrade::other.changedAt + secondsToSee;
}
// At least one of them is not ready. Tells the player so, unless he has taken it back himself.
static void OnNotReady(bool wasReady) {
    const bool wasAsked = Manager().IsVisible(lastQuestion), mustTapAgain = wasReady && !DirectTrade::own.ready;
    Manager().ForceHide(lastQuestion);
    if (isWithdrawn) return;  // by the player himself
    if (!wasAsked && !mustTapAgain) return;
    if (WasReadyForThisOffer()) {
        if (auto message = DynamicErrorScreen::ShowDynamicErrorScreen())
            message->InitializeTradeMessage(PartnerName(), "is still not ready to trade.");
    } else if (auto trade = Manager().Open<MyPlayerTradeScreen>("MyPlayerTradePanel"))
        trade->Say(
            Format(Localization::Localize("{0} has changed the offer. Tap Ready again."), EscapeTags(PartnerName())));
}
static void OnReadinessChanged(const JSONNode& message) {
    if (!Trading || EndIfFailed(message, "Trade Ready Error, retCode : ")) return;
    auto &own = DirectTrade::own, &other = DirectTrade::other;
    const bool wasReady = own.ready != NotReady;
    own.ready = message["me"].AsInt();
    other.ready = message["other"].AsInt();
    if (own.ready != NotReady && !WasReadyForThisOffer()) {
        JsonValue request;
        request["ready"] = int(NotReady);
        Send("TRADE_SETREADY", request);  // the answer leads to `OnNotReady`, which tells the player
    } else if (own.ready == Confirmed && other.ready == Confirmed) {
        JsonValue request;
        request["check"] = AgreesWithOwnOffer(message["itemList"]) ? 1 : 0;
        Send("TRADE_LASTCHECK", request);
    } else if (own.ready == Ready && other.ready == Ready)
        AskLastQuestion();
    else if (own.ready == NotReady || other.ready == NotReady)
        OnNotReady(wasReady);
    UIScreenManager::Redraw();
}

static void ShowWhyNotExchanged(const JSONNode& message) {
    int code = message["retCode"].AsInt();
    constexpr std::pair<int, const char*> full[] = {{-42, "{0}'s material bag is full."},
                                                    {-41, "{0}'s item bag is full."},
                                                    {-39, "{0}'s armor bag is full."},
                                                    {-38, "{0}'s weapon bag is full."}};
    std::string who = message["errorTarget"].AsText();
    for (auto& [bag, words] : full) {
        if (bag != code) continue;
        if (who == FinalUsername) return Error::InventoryItemFull(Error::FullBagForErrorCode(code));
        DynamicErrorScreen::Say(Format(Localization::Localize(words), EscapeTags(who)));
        return;
    }
    LogError(Format("Trade retCode Error::::::::: {0}", code));
    DynamicErrorScreen::Say("Part of the offer is gone, so nothing has changed hands.");
}

// The server also sends this after a reconnect, if the trade was completed while the connection was lost.
static void OnTradeCompleted(const JSONNode& message) {
    DirectTrade::End();
    if (HasFailed(message)) return ShowWhyNotExchanged(message);
    PlayerStamina = message["stamina"].AsInt();
    SetPlayerGold(message["gold"].AsLong());
    MarkBagsStale();
    // Loads the bags at once. Otherwise the next report of how many potions are left would drop the new potions.
    CoroutineHandler::Instance()->RunCoroutine(InventoryDataHandler::Instance().LoadInventoryData());
    LobbyHUDScreen::Refresh(&LobbyHUDScreen::InitializeHUDLabels);
    DynamicErrorScreen::Say("Trade Successful.");
}

static void OnTradeEnded(const JSONNode& message) {
    if (!TradeIDNord) return;  // the trade has already ended in this player's game
    if (EndIfFailed(message, "Trade Exit Error,  retCode : ")) return;
    std::string who = message["target"].AsText(), why;
    if (message["photon"].AsInt() == 1)
        why = connectionProblem;
    else if (who != FinalUsername)
        why = Format(Localization::Localize("{0} has cancelled the trade."), EscapeTags(who));
    DirectTrade::End(why);
}

static void OnChatMessage(const JSONNode& message) {
    if (Trading)
        AddChatLine(EscapeTags(ToCleanSingleLine(message["user"].AsText())) + " : " +
                    EscapeTags(ToCleanSingleLine(message["msg"].AsText())));
}

static void AddHandler(const char* event, void (*handler)(const JSONNode&)) {
    EventClient::Game().On(event, [event, handler](const JSONNode& message) {
        handler(message);
        if (IsAnswer(event, message)) answerCount++;  // uncovers the screen, see `CoverUntilAnswered`
    });
}

void DirectTrade::AddEventHandlers() {
    static bool areAdded = false;
    if (std::exchange(areAdded, true)) return;  // they stay as long as the game runs
    AddHandler("TRADE_INVITE", OnTradeInvitation);
    AddHandler("TRADE_INVITE_ACCEPT", OnInvitationAccepted);
    AddHandler("TRADE_INVITE_CANCEL", OnInvitationCancelled);
    AddHandler("TRADE_ADDITEM", OnThingAdded);
    AddHandler("TRADE_DELETEITEM", OnThingRemoved);
    AddHandler("TRADE_GOLD", OnGoldChanged);
    AddHandler("TRADE_SETREADY", OnReadinessChanged);
    AddHandler("TRADE_LASTCHECK", OnTradeCompleted);
    AddHandler("TRADE_EXIT", OnTradeEnded);
    AddHandler("TRADE_CHAT", OnChatMessage);
}
static const bool eventHandlersRegistered = [] {
    LobbyHUDScreen::onShown.push_back([](LobbyHUDScreen&) { DirectTrade::AddEventHandlers(); });
    return true;
}();
