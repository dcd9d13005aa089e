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
    for (auto& one : things) count += one == thing ? one.Count() : 0;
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
    OnClickTrade = waits = false;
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

static bool HasFailed(const JSONNode& told) { return told["retCode"].AsInt() <= 0; }
static void ShowFailure(const JSONNode& told, const char* what) {
    int code = told["retCode"].AsInt();
    LogError(Format("Trade retCode Error::::::::: {0}", code));
    std::string why = told["why"].AsText();
    DynamicErrorScreen::Say(why.empty() ? what + std::to_string(code) : why);
}
static bool EndIfFailed(const JSONNode& told, const char* what) {
    if (!HasFailed(told)) return false;
    DirectTrade::End();
    ShowFailure(told, what);
    return true;
}

// --- Requests

static void Send(const char* event, JsonValue about = {}) {
    about["tradeId"] = TradeIDNord;
    if (!EventClient::Game().Emit(event, about.Text()))
        DirectTrade::End("The connection with the other person is unstable. Please try again.");
}

static int answers = 0;  // how many the server has sent
static void CoverUntilAnswered() {
    Connecting::CoverUntil([before = answers] { return answers != before; });
}
static void SendRequest(const char* event, JsonValue about) {  // for what the player has tapped for, and waits for
    Send(event, std::move(about));
    CoverUntilAnswered();
}
// Whether the event answers this player. The server also tells him what his partner does.
static bool IsAnswer(std::string_view event, const JSONNode& told) {
    if (event == "TRADE_INVITE") return told["invite"].AsText() == FinalUsername;
    return !Trading || (event != "TRADE_CHAT" && told["target"].AsText() != PartnerName());
}

bool DirectTrade::Invite(const std::string& name) {
    JsonValue about;
    about["target"] = name;
    const bool isSent = EventClient::Game().Emit("TRADE_INVITE", about.Text());
    if (isSent) CoverUntilAnswered();
    return isSent;
}
void DirectTrade::AnswerInvitation(bool accepts) {
    JsonValue about;
    about["invite"] = TradeInviteName;
    if (accepts) {
        about["inviteGender"] = InviteGender;
        return SendRequest("TRADE_INVITE_ACCEPT", about);
    }
    about["target"] = TraderTargetName;
    about["leave"] = 0;
    Send("TRADE_INVITE_CANCEL", about);
}
static void SendOfferChange(const char* event, JsonValue about) {
    DirectTrade::waits = true;
    SendRequest(event, std::move(about));
}
void DirectTrade::AddToOffer(const Thing& thing, int count) {
    if (!waits) SendOfferChange("TRADE_ADDITEM", Offer::ThingToJson(thing, count));
}
void DirectTrade::RemoveFromOffer(const Thing& thing, int count) {
    if (waits) return;
    JsonValue about;
    about["me"] = FinalUsername;
    about["itemID"] = thing.Id();
    about["itemCount"] = count;
    about["inventoryType"] = Offer::TradeTypeOf(thing);
    // Tells which part of a stack is meant, because one stack may be offered in several parts.
    about["partCount"] = thing.Count();
    SendOfferChange("TRADE_DELETEITEM", about);
}
void DirectTrade::SetOfferedGold(std::int64_t gold) {
    gold = std::clamp<std::int64_t>(gold, 0, PlayerGold());
    if (gold == own.gold) return;  // otherwise the partner would have to be ready again, though nothing has changed
    JsonValue about;
    about["gold"] = std::to_string(gold);
    SendRequest("TRADE_GOLD", about);
}
static bool isWithdrawn = false;  // the last tap of this player has taken back that he is ready
void DirectTrade::SetReadiness(TradeSide::Readiness readiness) {
    isWithdrawn = readiness == NotReady;
    JsonValue about;
    about["ready"] = int(readiness);
    if (readiness != Confirmed) return SendRequest("TRADE_SETREADY", about);
    about["me"] = FinalUsername;
    Send("TRADE_SETREADY", about);  // the last question says itself that the player waits
}
void DirectTrade::Leave(bool connectionWasLost) {
    JsonValue about;
    about["photon"] = int(connectionWasLost);
    Send("TRADE_EXIT", about);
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
    JsonValue about;
    about["target_user"] = PartnerName();
    about["msg"] = line;
    if (line.empty() || !EventClient::Game().Emit("TRADE_CHAT", about.Text())) return false;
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
    if (TradeIDNord != invitation || !OnClickTrade) co_return;
    OnClickTrade = false;
    TopNotificationManager::Say("{0} hasn't accepted.", TraderTargetName);
}
static std::string WhyNotInvited(const JSONNode& told) {
    constexpr int trading = -101, otherTrades = -102;
    int code = told["retCode"].AsInt();
    if (code == otherTrades) return "상대방이 거래중 입니다.";
    if (code == trading) return "거래 진행중 입니다.";
    std::string why = told["why"].AsText();
    return why.empty() ? "Trade GetRoom Error, retCode : " + ToText(code) : why;
}
static void OnTradeInvitation(const JSONNode& told) {
    std::string invites = told["invite"].AsText(), target = told["target"].AsText();
    if (HasFailed(told)) {
        if (invites != FinalUsername) return;  // only the player who sent the invitation reads why
        OnClickTrade = false;
        return void(DynamicErrorScreen::Say(WhyNotInvited(told)));
    }
    TradeInviteName = invites;
    TraderTargetName = target;
    TradeIDNord = told["tradeId"].AsInt();
    InviteGender = told["inviteGender"].AsInt();
    bool hasInvited = target != FinalUsername;
    if (hasInvited) {
        OnClickTrade = true;
        CoroutineHandler::Instance()->RunCoroutine(ForgetUnanswered(TradeIDNord));
        return TopNotificationManager::ShowText(Localization::Localize("I asked for a deal."));
    }
    if (!Invitation::IsWelcome(invites)) return DirectTrade::AnswerInvitation(false);
    TradeInviter::Show(Format(Localization::Localize("{0} has invited you to trade."), EscapeTags(invites)));
}

static void OpenTradeWindows() {
    // The members of a party look at the temple's panel together, but only their leader can start there.
    constexpr int select = 0, closePanel = 0;
    if (PartyLink::partyState == PartyState::MASTER && Manager().IsVisible("CooperativeDungeonStartPanel"))
        PartyLink::EmitCooperativeSelect(select, closePanel);
    Manager().AllBack();  // otherwise another open panel could decide what can be taken from the bag
    // The bag opens first: otherwise its background would cover one side of the trade.
    for (auto* panel : {"InventorySystemPanel", "OtherPlayerTradeReceieverPanel", "MyPlayerTradePanel"})
        Manager().Show(panel);
}

static void OnInvitationAccepted(const JSONNode& told) {
    if (HasFailed(told)) return ShowFailure(told, "Trade OnAccept Error, retCode : ");
    TradeInviter::Hide();
    const bool isInVillage = Scenes::Active() == "Lobby";
    if (!isInVillage) {  // the player has left it while the answer was on its way
        DirectTrade::Leave();
        return DirectTrade::End();
    }
    Trading = true;
    OnClickTrade = false;
    InviteGender = told["inviteGender"].AsInt();
    otherTraderGender = told["targetGender"].AsInt();
    DirectTrade::own = {.name = FinalUsername};
    DirectTrade::other = {.name = PartnerName()};
    TopNotificationManager::Hide();
    OpenTradeWindows();
}

static std::string WhyCancelled(const JSONNode& told) {  // "": the player has refused himself
    bool hasLeftVillage = told["leave"].AsInt() == 1;
    if (!hasLeftVillage) return TradeInviteName == FinalUsername ? "{0} has refused to trade." : "";
    return told["who"].AsText() == FinalUsername ? "The transaction was canceled because you went out of the lobby."
                                                 : "The other party left the lobby and the transaction was canceled.";
}
static void OnInvitationCancelled(const JSONNode& told) {
    if (!TradeIDNord) return;  // the trade has already ended in this player's game
    if (HasFailed(told)) return ShowFailure(told, "Trade Cancel Error, retCode : ");
    TradeInviter::Hide();
    std::string why = WhyCancelled(told);
    // He has read that nobody accepted if this event comes late: see `ForgetUnanswered`.
    const bool knowsIt = TradeInviteName == FinalUsername && !OnClickTrade;
    if (!why.empty() && !knowsIt) TopNotificationManager::Say(why, TraderTargetName);
    DirectTrade::End();
}

// --- Changes of what is offered

static TradeSide& SideNamedIn(const JSONNode& told) {
    return told["target"].AsText() == FinalUsername ? DirectTrade::own : DirectTrade::other;
}
static void ShowOfferChange(TradeSide& side) {
    bool isOwn = &side == &DirectTrade::own;
    if (isOwn) {  // the windows in which the player has made this change close
        DirectTrade::waits = false;
        Manager().ForceHide("TradeItemInfoPanel");
        Manager().ForceHide("TradeQuantityPanel");
    }
    UIScreenManager::Redraw();
}

static void OnThingAdded(const JSONNode& told) {
    if (!Trading || EndIfFailed(told, "Trade AddItem Error, retCode : ")) return;
    TradeSide& side = SideNamedIn(told);
    if (Thing thing = Offer::Read(told["itemData"]); thing && side.things.Count() < DirectTrade::places)
        side.things.Add(thing);
    ShowOfferChange(side);
}
static void OnThingRemoved(const JSONNode& told) {
    if (!Trading || EndIfFailed(told, "Trade ItemRemove Error, retCode : ")) return;
    TradeSide& side = SideNamedIn(told);
    side.things.clear();
    JSONNode left = told["itemList"];
    for (int i = 0; i < std::min(left.Count(), DirectTrade::places); i++)
        if (Thing thing = Offer::Read(left[i])) side.things.Add(thing);
    ShowOfferChange(side);
}
static void OnGoldChanged(const JSONNode& told) {
    if (!Trading || EndIfFailed(told, "Trade GlodChange Error, retCode : ")) return;
    SideNamedIn(told).gold = told["gold"].AsLong();
    UIScreenManager::Redraw();
}

// --- Ready, confirmed, exchanged

// How many potions and materials are offered, by type and id: both games must agree on that.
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

constexpr const char* lastQuestion = "TradePlayerResponsePanel";
static void AskLastQuestion() {
    auto &own = DirectTrade::own, &other = DirectTrade::other;
    if (Manager().IsVisible(lastQuestion)) return;
    bool isEmpty = own.things.empty() && other.things.empty() && !own.gold && !other.gold;
    if (!isEmpty) return void(Manager().Show(lastQuestion));
    own.ready = other.ready = NotReady;
    DynamicErrorScreen::Say("You must register an item or gold.");
}
// At least one of them is not ready. Tells the player so, unless he has taken it back himself.
static void OnNotReady(bool wasReady) {
    bool wasAsked = Manager().IsVisible(lastQuestion);
    Manager().ForceHide(lastQuestion);
    if (isWithdrawn) return;  // by the player himself
    if (wasAsked) {
        if (auto message = DynamicErrorScreen::ShowDynamicErrorScreen())
            message->InitializeTradeMessage(PartnerName(), "is still not ready to trade.");
        return;
    }
    bool mustTapAgain = wasReady && !DirectTrade::own.ready;
    if (auto trade = Manager().Open<MyPlayerTradeScreen>("MyPlayerTradePanel"); trade && mustTapAgain)
        trade->Say(
            Format(Localization::Localize("{0} has changed the offer. Tap Ready again."), EscapeTags(PartnerName())));
}
static void OnReadinessChanged(const JSONNode& told) {
    if (!Trading || EndIfFailed(told, "Trade Ready Error, retCode : ")) return;
    auto &own = DirectTrade::own, &other = DirectTrade::other;
    const bool wasReady = own.ready != NotReady;
    own.ready = told["me"].AsInt();
    other.ready = told["other"].AsInt();
    if (own.ready == Confirmed && other.ready == Confirmed) {
        JsonValue about;
        about["check"] = CountStacks(own) == CountStacks(told["itemList"]) ? 1 : 0;
        Send("TRADE_LASTCHECK", about);
    } else if (own.ready == Ready && other.ready == Ready)
        AskLastQuestion();
    else if (own.ready == NotReady || other.ready == NotReady)
        OnNotReady(wasReady);
    UIScreenManager::Redraw();
}

static void ShowWhyNotExchanged(const JSONNode& told) {
    int code = told["retCode"].AsInt();
    constexpr std::pair<int, const char*> full[] = {{-42, "{0}'s material bag is full."},
                                                    {-41, "{0}'s item bag is full."},
                                                    {-39, "{0}'s armor bag is full."},
                                                    {-38, "{0}'s weapon bag is full."}};
    std::string who = told["errorTarget"].AsText();
    for (auto& [bag, words] : full) {
        if (bag != code) continue;
        if (who == FinalUsername) return Error::InventoryItemFull(Error::FullBagForErrorCode(code));
        DynamicErrorScreen::Say(Format(Localization::Localize(words), EscapeTags(who)));
        return;
    }
    ShowFailure(told, "Trade SuccessTrade Error, retCode : ");
}

// The server also sends this after a reconnect, if the trade was completed while the connection was lost.
static void OnTradeCompleted(const JSONNode& told) {
    DirectTrade::End();
    if (HasFailed(told)) return ShowWhyNotExchanged(told);
    PlayerStamina = told["stamina"].AsInt();
    SetPlayerGold(told["gold"].AsLong());
    MarkBagsStale();
    // Loads the bags at once. Otherwise the next report of how many potions are left would drop the new potions.
    CoroutineHandler::Instance()->RunCoroutine(InventoryDataHandler::Instance().LoadInventoryData());
    LobbyHUDScreen::Refresh(&LobbyHUDScreen::InitializeHUDLabels);
    DynamicErrorScreen::Say("Trade Successful.");
}

static void OnTradeEnded(const JSONNode& told) {
    if (!TradeIDNord) return;  // the trade has already ended in this player's game
    if (EndIfFailed(told, "Trade Exit Error,  retCode : ")) return;
    std::string who = told["target"].AsText(), why;
    if (told["photon"].AsInt() == 1)
        why = "The connection with the other person is unstable. Please try again.";
    else if (who != FinalUsername)
        why = Format(Localization::Localize("{0} has cancelled the trade."), EscapeTags(who));
    DirectTrade::End(why);
}

static void OnChatMessage(const JSONNode& told) {
    if (Trading)
        AddChatLine(EscapeTags(ToCleanSingleLine(told["user"].AsText())) + " : " +
                    EscapeTags(ToCleanSingleLine(told["msg"].AsText())));
}

static void AddHandler(const char* event, void (*handler)(const JSONNode&)) {
    EventClient::Game().On(event, [event, handler](const JSONNode& told) {
        handler(told);
        if (IsAnswer(event, told)) answers++;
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
static const bool begins = [] {
    LobbyHUDScreen::onShown.push_back([](LobbyHUDScreen&) { DirectTrade::AddEventHandlers(); });
    return true;
}();
