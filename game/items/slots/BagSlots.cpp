#include "game/items/slots/BagSlots.h"

#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"
#include "game/items/BenchScreen.h"

FIELDS(InventorySlot, ItemSlot, equippedLabel, cancelLabel, blackOverlaySprite, checkMark)
FIELDS(PetInventorySlot, InventorySlot, petNameLabel)

void InventorySlot::Show(const Thing& shown) {
    ItemSlot::Show(shown);
    SetMark(thing ? BenchScreen::Mark(thing) : BagMark::None);
}

void InventorySlot::SetMark(BagMark mark) {
    bool isChosen = mark == BagMark::Selected, isWorn = !isChosen && thing.IsWorn();
    if (equippedLabel) equippedLabel->node->SetActive(isWorn);
    if (cancelLabel) cancelLabel->node->SetActive(isChosen);
    if (blackOverlaySprite) blackOverlaySprite->node->SetActive(isChosen);
    if (checkMark) checkMark->SetActive(mark == BagMark::Checked);
}

void PetInventorySlot::Show(const Thing& shown) {
    InventorySlot::Show(shown);
    if (petNameLabel) petNameLabel->text = Localization::Localize(thing.Name());
}
