#include "game/items/inventory/InventoryExpansionScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Display.h"
#include "game/core/text/Localization.h"
#include "game/economy/mall/Shop.h"
#include "game/net/ServerFunction.h"
#include "game/ui/CustomColor.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

FIELDS(InventoryExpansionScreen, BenchScreen, hint, dim, chosen, confirm, inventoryTypeText, inventoryCountText)
CALLS(InventoryExpansionScreen, OnSlotButonClick, OnConfirmButtonClick)

using namespace GameInformation;

constexpr int maxPages = 20, price = 100;
namespace {
struct Bag {
    int& places;
    int placesPerPage;
    const char* name;
};
}  // namespace
static const Bag bags[] = {{Weapon_UnlockInventory_Count, 16, "Weapons"},
                           {Armor_UnlockInventory_Count, 16, "Armor"},
                           {Accessory_UnlockInventory_Count, 16, "Accessory"},
                           {Material_UnlockInventory_Count, 16, "Stuff"},
                           {Companion_UnlockInventory_Count, 9, "Companion"}};

void InventoryExpansionScreen::Redraw() {
    for (int i = 0; i < int(std::size(bags)); i++) {
        int pages = bags[i].places / bags[i].placesPerPage;
        bool isFull = pages >= maxPages;
        inventoryCountText[i]->text = isFull ? Localization::Localize("Max") : Format("{0}/{1}", pages, maxPages);
        if (isFull) inventoryCountText[i]->color = CustomColor::red;
        bool isChosen = currentValue == i + 1;
        dim[i]->node->SetActive(currentValue && !isChosen);
        chosen[i]->node->SetActive(isChosen);
        inventoryTypeText[i]->color = isChosen ? CustomColor::gray : White;
    }
    confirm->node->SetActive(currentValue);
    hint->SetActive(!currentValue);
}

void InventoryExpansionScreen::OnSlotButonClick(int value) {
    currentValue = value;
    needsRedraw = true;
}

void InventoryExpansionScreen::OnConfirmButtonClick() {
    if (!currentValue || busy) return;
    SoundManager::PlayButtonTapSFX();
    auto& bag = bags[currentValue - 1];
    if (bag.places / bag.placesPerPage >= maxPages)
        return void(DynamicErrorScreen::Say("The bag is already the maximum size."));
    DynamicYesNoConfirmationScreen::Ask(Format(Localization::Localize("inventory_expend_question"), price),
                                        [screen = Ref<InventoryExpansionScreen>(this), chosen = currentValue] {
                                            if (screen) screen->StartTask(screen->Work(screen->Expand(chosen)));
                                        });
}

Task InventoryExpansionScreen::Expand(int chosen) {
    auto& bag = bags[chosen - 1];
    if (!co_await ServerFunction::Shop().Expand(chosen)) co_return;
    auto text = [](const char* key) { return Localization::Localize(key); };
    busy = false;  // otherwise `OnBack` would do nothing
    OnBack();
    DynamicErrorScreen::ShowDynamicErrorScreen()->InitializeRichMessage(
        Format("<color=#FF6F00FF>{0}</color>\n{1}", Format(text("[{0} {1}]"), text(bag.name), text("Bag")),
               text("Expands selected inventory space by one tab")));
}
