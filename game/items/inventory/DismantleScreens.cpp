#include "game/items/inventory/DismantleScreens.h"

#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/inventory/Selling.h"
#include "game/items/slots/BagSlots.h"
#include "game/ui/UIScreenManager.h"

FIELDS(DismantleConfirmationScreen, BenchScreen, pieceSlot)
CALLS(DismantleConfirmationScreen, OnYesButtonClick, OnNoButtonClick, OnSeveralButtonClick)
FIELDS(DismantleObtainScreen, ActiveScreen, outputSprite, outputSpriteLabel, outputAmountLabel)
CALLS(DismantleObtainScreen, OnCloseButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static Ref<InventorySystemScreen> Bag() { return Manager().Open<InventorySystemScreen>("InventorySystemPanel"); }
static Thing Current() { return Bag() ? Bag()->currentSlot->thing : Thing(); }

void DismantleConfirmationScreen::Redraw() { pieceSlot->Show(Current()); }

void DismantleConfirmationScreen::OnYesButtonClick() {
    if (Current()) StartTask(Work(DismantleEquipment()));
}

void DismantleConfirmationScreen::OnSeveralButtonClick() {
    Manager().CallScreen("ItemDetailWindowPanel", "OnDismantleButtonClick");
    OnBack();
}

Task DismantleConfirmationScreen::DismantleEquipment() {
    Thing piece = Current();
    if (!co_await Selling::ConfirmImprovementLoss({piece})) co_return;
    Answer answer = co_await Selling::Dismantle({piece});
    if (!answer) co_return;
    Manager().Show("DismantleObtainPanel");
    auto result = Manager().Open<DismantleObtainScreen>("DismantleObtainPanel");
    if (piece.weaponItemData)
        result->InitializeDismantleResult("Weapon fragment", answer.data["weapon_fragment_count"].AsInt());
    else
        result->InitializeDismantleResult("Armor fragment", answer.data["armor_fragment_count"].AsInt());
    Manager().ForceHide(ScreenName());
}

void DismantleObtainScreen::InitializeDismantleResult(std::string_view dismantleOutput, int amount) {
    kind = dismantleOutput == "Weapon fragment" ? ItemSlot::Weapon : ItemSlot::Armor;
    outputSprite->sprite = Sprites::Find("materialbundle", dismantleOutput);
    outputSpriteLabel->text = Localization::Localize(dismantleOutput);
    outputAmountLabel->text = "x" + std::to_string(amount);
}

void DismantleObtainScreen::OnCloseButtonClick() {
    PlayButtonSFX();
    Manager().ForceHide(ScreenName());
    Manager().ForceHide("ItemDetailWindowPanel");
    if (!Bag() || Bag()->Tab() != kind) return;
    // Opens the window of the next piece that can be broken down.
    for (auto& slot : Bag()->inventorySlotList)
        if (slot->thing && !slot->thing.IsWorn()) return InventorySystemScreen::Select(slot->thing);
}
