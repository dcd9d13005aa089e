// Older questions before something goes on the market: whether it is a thing or a companion, and how many.
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/economy/market/TradeToScreen.h"
#include "game/economy/trade/Offer.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/slots/BagSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

class TradeItemCounterScreen : public BenchScreen {  // asks how many of the thing that was tapped in the bag
public:
    Ref<Text> titleText, itemQuantity;
    Ref<ItemSlot> itemSlot;
    void onAddClick() { Set(quantityValue + 1); }
    void onMinusClick() { Set(quantityValue - 1); }
    void onOkayClick();
    void Redraw() override;

private:
    void Set(int quantity);
    int quantityValue = 1;
};

class TradeRegisterSelectionScreen : public ActiveScreen {
public:
    void OnRegisterItemButtonClick();
    void OnRegisterCompanionButtonClick();
    void OnCancelButtonClick();
};

FIELDS(TradeItemCounterScreen, BenchScreen, titleText, itemQuantity, itemSlot)
CALLS(TradeItemCounterScreen, onAddClick, onMinusClick, onOkayClick)
FIELDS(TradeRegisterSelectionScreen, ActiveScreen)
CALLS(TradeRegisterSelectionScreen, OnRegisterItemButtonClick, OnRegisterCompanionButtonClick, OnCancelButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

// --- How many of the tapped thing

static Thing TappedThing() {
    auto bag = Manager().Open<InventorySystemScreen>("InventorySystemPanel");
    return bag ? bag->currentSlot->thing : Thing();
}
void TradeItemCounterScreen::Redraw() {
    Thing thing = TappedThing();
    titleText->text = thing ? LocalizedName(thing) : "";
    itemSlot->Show(thing);
    itemQuantity->text = std::to_string(quantityValue);
}
void TradeItemCounterScreen::Set(int quantity) {
    SoundManager::PlayButtonTapSFX();
    quantityValue = std::clamp(quantity, 1, std::max(Offer::MaxCount(TappedThing()), 1));
    Redraw();
}
void TradeItemCounterScreen::onOkayClick() {
    SoundManager::PlaySFX("BuySell");
    Thing thing = TappedThing();
    auto form = Manager().Open<TradeToScreen>("TradeToPanel");
    if (!thing || !form) return;
    if (std::string why = Offer::WhyNotTradable(thing, Offer::OnMarket); !why.empty())
        return void(DynamicErrorScreen::Say(why));
    form->Choose(thing, quantityValue);
    OnBack();
}

// --- Things or companions

void TradeRegisterSelectionScreen::OnRegisterItemButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
    for (auto* panel : {"InventorySystemPanel", "TradeToPanel"}) Manager().Show(panel);
}
void TradeRegisterSelectionScreen::OnRegisterCompanionButtonClick() { DynamicErrorScreen::Say("In ready."); }
void TradeRegisterSelectionScreen::OnCancelButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
}
