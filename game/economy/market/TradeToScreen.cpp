#include "game/economy/market/TradeToScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/text/Localization.h"
#include "game/economy/market/TradeScreen.h"
#include "game/economy/trade/Offer.h"
#include "game/economy/trade/TradeInfoScreens.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoNoticeScreen.h"
#include "game/ui/ShowPanel.h"
#include "game/ui/UIScreenManager.h"

FIELDS(TradeToScreen, BenchScreen, itemName, itemStats, itemPriceGold, itemPriceTotal, tradeFeePriceGold,
       tradeCountText, tradeSlot, startObject, selectedObject, startTradeButton, durations, keypad)
CALLS(TradeToScreen, OnTradeSlotClick, ShowPriceInputCalc, OnDuration, OnStartTradeButtonClick)
FIELDS(TradeConfirmationScreen, BenchScreen, itemName, itemPriceGold, itemDuration, tradeSlot)
CALLS(TradeConfirmationScreen, OnStartTradingClick, OnCancelTradingClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

struct Duration {
    const char* name;
    int fee;
};
constexpr Duration durationsWithFees[] = {
    {"30 mins", 5000}, {"1 hour", 10'000}, {"1 day", 15'000}, {"2 days", 20'000}, {"3 days", 25'000}};
constexpr int longest = int(std::size(durationsWithFees));
static const Duration& DurationOf(int number) { return durationsWithFees[number - 1]; }

// --- Choosing the thing, its price and the duration

void TradeToScreen::OnCreated() {
    tradeSlot->SetClickEvent([this] { OnTradeSlotClick(); });
}
void TradeToScreen::OnBack() {
    if (busy) return;
    Manager().ForceHide("InventorySystemPanel");
    BenchScreen::OnBack();
}
void TradeToScreen::Clear() {
    chosen = {};
    count = 1;
    price = 0;
    duration = longest;
    UIScreenManager::Redraw();
}

int TradeToScreen::Tabs() const {  // the bag's tabs: companions in place of costumes
    int bits = 0;
    for (int kind : {ItemSlot::Weapon, ItemSlot::Armor, ItemSlot::Accessory, ItemSlot::Consumable, ItemSlot::Material,
                     ItemSlot::Companion})
        bits |= InventoryDataHandler::Instance().BagForKind(kind).requestBit;
    return bits;
}
BagItemMark TradeToScreen::BagItemMarkFor(const Thing& thing) const {
    return chosen && thing == chosen ? BagItemMark::Selected : BagItemMark::None;
}

bool TradeToScreen::IsUnusable(const Thing& thing) const {
    return !Offer::WhyNotTradable(thing, Offer::OnMarket).empty();
}

bool TradeToScreen::Take(const Thing& thing) {
    if (chosen && thing == chosen) {
        Clear();
        return true;
    }
    if (std::string why = Offer::WhyNotTradable(thing, Offer::OnMarket); !why.empty()) {
        DynamicErrorScreen::Say(why);
        return true;
    }
    if (thing.itemData || thing.materialItemData)
        TradeQuantityScreen::Open(thing, Offer::MaxCount(thing), "Sell",
                                  [this, thing](int chosenCount) { Choose(thing, chosenCount); });
    else
        Choose(thing, 1);
    return true;
}
void TradeToScreen::Choose(const Thing& thing, int chosenCount) {
    chosen = thing;
    count = chosenCount;
    price = 0;
    Manager().ForceHide("TradeQuantityPanel");
    UIScreenManager::Redraw();
}
void TradeToScreen::OnTradeSlotClick() {
    SoundManager::PlayButtonTapSFX();
    if (chosen) Clear();
}

std::int64_t TradeToScreen::Total() const { return price <= maxPrice / count ? price * count : 0; }

void TradeToScreen::Redraw() {
    if (chosen && !Thing::Find(chosen.Kind(), chosen.Id())) chosen = {};
    startObject->SetActive(!chosen);
    selectedObject->SetActive(bool(chosen));
    tradeSlot->Show(chosen);
    tradeSlot->SetItemCount(count > 1 ? count : 0);
    itemName->text = NameWithUpgrades(chosen);
    itemStats->text = TradeItemInfoScreen::DescribeStrength(chosen);
    bool isStack = chosen.itemData || chosen.materialItemData;
    std::string gold = Localization::Localize(isStack ? "tMarket_eagold" : "Gold");
    itemPriceGold->text =
        price ? Format("{0}  {1:n0}", gold, price) : Format(Localization::Localize("{0}: tap to set"), gold);
    itemPriceTotal->text =
        isStack && price ? Localization::Localize("tMarket_totalgold") + "  " + Format("{0:n0}", Total()) : "";
    startTradeButton->sprite = Sprites::Find("renewuiresource", chosen && price ? "button_orange" : "button_grey");
    tradeFeePriceGold->text = Format("{0:n0}", DurationOf(duration).fee);
    MarkChosenButton(durations, duration - 1);
    tradeCountText->text = Format(Localization::Localize("Number of registrations: ({0}/{1} times))"),
                                  GameInformation::TradeMarketCount, freeListingsPerDay);
}
void TradeToScreen::ShowPriceInputCalc() {
    SoundManager::PlayButtonTapSFX();
    keypad->Ask(maxPrice, [this](std::int64_t typed) {
        price = typed;
        Redraw();
    });
}
void TradeToScreen::OnDuration(int type) {
    SoundManager::PlayButtonTapSFX();
    duration = std::clamp(type, 1, longest);
    Redraw();
}
void TradeToScreen::OnStartTradeButtonClick() {
    SoundManager::PlayButtonTapSFX();
    const char* why = !chosen    ? "Select an item to trade"
                      : !price   ? "Enter either a gold price."
                      : !Total() ? "Number over limit."
                                 : "";
    if (*why) return void(DynamicErrorScreen::Say(why));
    TradeConfirmationScreen::Open(chosen, count, Total(), duration);
}

// --- The question before it is listed

void TradeConfirmationScreen::Open(const Thing& thing, int count, std::int64_t gold, int duration) {
    auto screen = ShowPanel<TradeConfirmationScreen>("TradeConfirmationPanel");
    if (!screen || screen->busy) return;
    screen->thing = thing;
    screen->count = count;
    screen->gold = gold;
    screen->duration = duration;
    screen->Redraw();
}
void TradeConfirmationScreen::Redraw() {
    tradeSlot->Show(thing);
    tradeSlot->SetItemCount(0);
    itemName->text = NameWithUpgrades(thing, count);
    itemPriceGold->text = Format("{0:n0} {1}", gold, Localization::Localize("Gold"));
    auto& [time, fee] = DurationOf(duration);
    std::string cost = Format("{0} {1:n0} {2}", Localization::Localize("Fee"), fee, Localization::Localize("Gold"));
    bool bringsNothing = fee >= gold;
    if (bringsNothing) cost = "<color=#FF8A80>" + cost + "</color>";
    itemDuration->text =
        cost + "\n\n" +
        Format(Localization::Localize("You cannot remove the item from the market list until {0} has ended."),
               Localization::Localize(time));
}
void TradeConfirmationScreen::OnStartTradingClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    auto send = [this] { StartTask(Work(Market_AddItem())); };
    if (GameInformation::TradeMarketCount < TradeToScreen::freeListingsPerDay) return send();
    auto notice = ShowPanel<DynamicYesNoNoticeScreen>("DynamicYesNoNoticePanel");
    if (!notice) return;
    auto text = [](const char* key) { return Localization::Localize(key); };
    notice->Setting(
        text("Trade Item"),
        text("Unable to register with all registration counts.\\nDia consumption, registration is possible."),
        text("Would you like to register the item?"), text("Diamond") + " <color=orange>50</color>",
        Sprites::Find("currencybundle", "Gem"));
    notice->SetYesButtonAction(send);
    notice->SetNoButtonAction([this] { OnBack(); });
}
Task TradeConfirmationScreen::Market_AddItem() {
    constexpr int noGold = -16, wrongThing = -72, missing = -73;
    Answer answer = co_await ServerFunction::Market().Add_Item(thing, gold, duration, count);
    // After other refusals, the player can try again from here.
    bool closes = answer || answer.code == noGold || answer.code == wrongThing || answer.code == missing;
    if (!closes) co_return;
    SoundManager::PlaySFX("TradeRegister");
    if (answer) {
        if (thing.Name() == "Key") {  // keys are the player's stamina
            GameInformation::PlayerStamina -= count;
            if (GameInformation::GoldRenewal) GameInformation::GoldRenewal();
        }
        TradeSuccessScreen::Open("TradeRegisterSuccessPanel", thing, NameWithUpgrades(thing, count));
        if (auto form = Manager().Open<TradeToScreen>("TradeToPanel")) form->Clear();
        Manager().CallScreen("TradePanel", "OnResetTradeItem");
    }
    ActiveScreen::OnBack();
}
