#include "game/economy/trade/TradeWindows.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "engine/template/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/SceneView.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/text/Localization.h"
#include "game/economy/trade/Offer.h"
#include "game/economy/trade/TradeInfoScreens.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/LineWords.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Invitation.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

FIELDS(TradeInviter, Component, title, message, yesButton, noButton)
CALLS(TradeInviter, OnAcceptTradeInviteClick, OnDeclineTradeInviteClick)
FIELDS(MyPlayerTradeScreen, BenchScreen, header, goldText, doneText, tradeText, message, readySign, messageOverlay,
       goldButton, doneButton, tradeButton, keypad, tradeSlots)
CALLS(MyPlayerTradeScreen, ShowInputGoldCalc, OnDoneButtonClick, OnFinalizeTradeButtonClick, OnExitTradeButtonClick)
FIELDS(OtherPlayerTradeReceiverScreen, ActiveScreen, header, goldText, readySign, lines, chatField, tradeSlots)
CALLS(OtherPlayerTradeReceiverScreen, OnChatButtonClick)
FIELDS(TradePlayerResponseScreen, ActiveScreen, messageLabel, yesButton, noButton)
CALLS(TradePlayerResponseScreen, OnYesButtonClick, OnNoButtonClick)

using enum TradeSide::Readiness;

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static TradeSide &own = DirectTrade::own, &other = DirectTrade::other;

// --- The invitation

void TradeInviter::Show(const std::string& words) {
    Hide();
    Ref<Node> pattern = Manager().IsVisible("LobbyHUDPanel") ? Templates::Find("TradeInvitation") : Ref<Node>();
    if (!pattern) return DirectTrade::AnswerInvitation(false);  // nobody trades outside the village
    shown = pattern->Copy(Manager().node)->Get<TradeInviter>();
    Localization::Translate(*shown->node);
    shown->title->text = Localization::Localize("Trade");
    shown->message->text = words;
    shown->node->SetActive(true);
}
void TradeInviter::Hide() {
    if (shown) shown->node->Destroy();
    shown = {};
}
void TradeInviter::OnFirstFrame() { StartTask(Fade()); }

Task TradeInviter::Fade() {
    co_await Invitation::Fade(node);
    Hide();
    DirectTrade::AnswerInvitation(false);
}
void TradeInviter::AnswerInvitation(bool accepts) {
    SoundManager::PlayButtonTapSFX();
    Hide();
    if (!accepts) Invitation::Decline(GameInformation::TradeInviteName);
    DirectTrade::AnswerInvitation(accepts);
}

// --- The player's own side

void MyPlayerTradeScreen::Show() {
    BenchScreen::Show();
    Say(Localization::Localize("Select an item to trade."));
}
void MyPlayerTradeScreen::Say(const std::string& words) {
    message->text = words;
    messageOverlay->SetActive(true);
    StopTasks("HideMessage");
    StartTask(HideMessage());
}
Task MyPlayerTradeScreen::HideMessage() {
    constexpr float secondsToRead = 3;
    co_await Seconds(secondsToRead);
    messageOverlay->SetActive(false);
}

static std::string TitleOf(const TradeSide& side) { return Localization::Localize("Trade List") + " - " + side.name; }
static void ShowSide(const TradeSide& side, Text& header, Text& gold, Node& sign, List<Ref<ItemSlot>>& slots) {
    header.text = TitleOf(side);
    gold.text = Format("{0:n0}", side.gold);
    sign.SetActive(side.ready > 0);
    for (int i = 0; i < slots.Count(); i++) slots[i]->Show(i < side.things.Count() ? side.things[i] : Thing());
}

static void OpenOfferedThing(const Thing& thing) {  // to take back all of it or a part
    if (own.ready || !thing) return;
    if (thing.Piece())
        return TradeItemInfoScreen::Open(thing, "Remove", [thing] { DirectTrade::RemoveFromOffer(thing); });
    TradeQuantityScreen::Open(thing, thing.Count(), "Remove",
                              [thing](int count) { DirectTrade::RemoveFromOffer(thing, count); });
}

void MyPlayerTradeScreen::Redraw() {
    ShowSide(own, *header, *goldText, *readySign, tradeSlots);
    for (auto& slot : tradeSlots) slot->SetClickEvent([slot] { OpenOfferedThing(slot->thing); });
    doneText->text = Localization::Localize(isChoosingItems ? "Register Done" : "Register Cancel");
    tradeText->text = Localization::Localize(own.ready ? "Trade Cancel" : "Trade Done");
    doneButton->node->SetActive(!own.ready);
    tradeButton->node->SetActive(!isChoosingItems);
    goldButton->interactable = !own.ready;
    if (auto bag = Manager().GetActiveScreen("InventorySystemPanel")) bag->node->SetActive(isChoosingItems);
    if (auto partner = Manager().GetActiveScreen("OtherPlayerTradeReceieverPanel"))
        partner->node->Find("ground")->SetActive(!isChoosingItems);  // replaces the background of the hidden bag
}

bool MyPlayerTradeScreen::Take(const Thing& thing) {
    if (own.ready) return true;
    int offered = own.Count(thing), left = Offer::MaxCount(thing) - offered;
    bool hasPlace = own.things.Count() < DirectTrade::places;
    std::string why = offered ? "" : Offer::WhyNotTradable(thing, Offer::Directly);
    if (!why.empty())
        DynamicErrorScreen::Say(why);
    else if (offered && (!hasPlace || left < 1))  // nothing can be added, but taken back
        OpenOfferedThing(thing.Piece() ? thing : *std::find(own.things.begin(), own.things.end(), thing));
    else if (hasPlace && thing.Piece())
        TradeItemInfoScreen::Open(thing, "Trade", [thing] { DirectTrade::AddToOffer(thing); });
    else if (hasPlace)
        TradeQuantityScreen::Open(thing, left, "Trade", [thing](int count) { DirectTrade::AddToOffer(thing, count); });
    return true;
}
BagItemMark MyPlayerTradeScreen::BagItemMarkFor(const Thing& thing) const {
    return own.Count(thing) ? BagItemMark::Selected : BagItemMark::None;
}
bool MyPlayerTradeScreen::IsUnusable(const Thing& thing) const {
    return !own.Count(thing) && !Offer::WhyNotTradable(thing, Offer::Directly).empty();
}
int MyPlayerTradeScreen::Tabs() const {
    int bits = 0;
    for (int kind : {ItemSlot::Weapon, ItemSlot::Armor, ItemSlot::Consumable, ItemSlot::Material})
        bits |= InventoryDataHandler::Instance().BagForKind(kind).requestBit;
    return bits;
}

void MyPlayerTradeScreen::ShowInputGoldCalc() {
    SoundManager::PlayButtonTapSFX();
    if (!own.ready) keypad->Ask(GameInformation::PlayerGold(), DirectTrade::SetOfferedGold);
}
void MyPlayerTradeScreen::OnDoneButtonClick() {
    SoundManager::PlayButtonTapSFX();
    isChoosingItems = !isChoosingItems;
    keypad->CloseKeypad();
    UIScreenManager::Redraw();
}
void MyPlayerTradeScreen::OnFinalizeTradeButtonClick() {
    SoundManager::PlayButtonTapSFX();
    DirectTrade::SetReadiness(own.ready ? NotReady : Ready);
}
static void LeaveTrade() {  // the windows close once the server has answered
    if (!GameInformation::Trading) return;
    DirectTrade::Leave();
    Connecting::CoverUntil([] { return !GameInformation::Trading; });
}
void MyPlayerTradeScreen::OnExitTradeButtonClick() {
    SoundManager::PlayButtonTapSFX();
    LeaveTrade();
}

void MyPlayerTradeScreen::OnBack() { LeaveTrade(); }
// Some seconds without a connection end the trade, even if it is back by then: events were lost meanwhile, and the
// server may have restarted.
void MyPlayerTradeScreen::OnFrame() {
    constexpr double patience = 5;
    if (!GameInformation::Trading) return disconnectedSince.reset();
    double now = Time::RealSecondsSinceStart();
    if (!disconnectedSince && !EventClient::Game().IsOpen()) disconnectedSince = now;
    if (!disconnectedSince || now - *disconnectedSince <= patience) return;
    disconnectedSince.reset();
    constexpr bool connectionWasLost = true;
    DirectTrade::Leave(connectionWasLost);
}
void MyPlayerTradeScreen::OnDestroyed() {  // the player has left the scene
    if (GameInformation::Trading) DirectTrade::Leave();
    BenchScreen::OnDestroyed();
}

// --- The partner's side

void OtherPlayerTradeReceiverScreen::OnCreated() {
    for (auto& slot : tradeSlots)
        slot->SetClickEvent([slot] {
            if (slot->thing.Piece())
                TradeItemInfoScreen::Open(slot->thing);
            else if (slot->thing)
                TradeQuantityScreen::Open(slot->thing, slot->thing.Count());
        });
    chatField->onSubmitted.Add([this](const std::string&) { OnChatButtonClick(); });
}
void OtherPlayerTradeReceiverScreen::Redraw() {
    ShowSide(other, *header, *goldText, *readySign, tradeSlots);
    lines->Show(DirectTrade::talk, [](Text& text, const TradeChatLine& line) { text.text = line.words; });
}
void OtherPlayerTradeReceiverScreen::OnFrame() { header->text = LineWords(TitleOf(other)); }
void OtherPlayerTradeReceiverScreen::OnChatButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (!DirectTrade::Say(chatField->text)) return;
    chatField->SetText("");
    lines->ScrollToEnd();
}
void OtherPlayerTradeReceiverScreen::OnBack() { LeaveTrade(); }

// --- The last question

void TradePlayerResponseScreen::Show() {
    ActiveScreen::Show();
    constexpr float secondsToAnswer = 10;
    secondsLeft = secondsToAnswer;
    answeredAt.reset();
}
void TradePlayerResponseScreen::OnFrame() {
    messageLabel->text = Words();
    if (answeredAt) return;
    secondsLeft -= Time::delta;
    if (secondsLeft > 0) return;
    constexpr float secondsToRead = 2;
    TopNotificationManager::ShowText(Localization::Localize("Time's up!"), secondsToRead);
    OnBack();
}
// After "Yes", the player reads whether he waits for the other one, or for his own line.
std::string TradePlayerResponseScreen::Words() const {
    constexpr double usualDelay = 1;
    const bool hasServerAnswer = own.ready == Confirmed;
    if (hasServerAnswer && other.ready == Confirmed) return Localization::Localize("Processing Trade") + "\n ...";
    if (!answeredAt)
        return Localization::Localize("Are you sure to finalize the trade ?") + "\n" +
               Localization::Localize("Countdown:") + " " + std::to_string(ToInt(std::ceil(secondsLeft)));
    const bool isLate = !hasServerAnswer && Time::RealSecondsSinceStart() - *answeredAt > usualDelay;
    return LineWords(Localization::Localize(isLate ? "Connecting..." : "Waiting for the other player's response"));
}
void TradePlayerResponseScreen::OnYesButtonClick() {
    SoundManager::PlayButtonTapSFX();
    answeredAt = Time::RealSecondsSinceStart();
    yesButton->node->SetActive(false);
    noButton->node->SetActive(false);
    DirectTrade::SetReadiness(Confirmed);
}
void TradePlayerResponseScreen::OnNoButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
}
void TradePlayerResponseScreen::OnBack() {
    Manager().ForceHide(ScreenName());
    DirectTrade::SetReadiness(NotReady);
}
