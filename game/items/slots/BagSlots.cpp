#include "game/items/slots/BagSlots.h"

#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"
#include "game/items/BenchScreen.h"
#include "game/ui/CustomColor.h"

FIELDS(InventorySlot, ItemSlot, equippedLabel, cancelLabel, blackOverlaySprite, checkMark, comparedSign, newSign)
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

void InventorySlot::SetSigns(int compared, bool isNew) {
    newSign->SetActive(isNew);
    comparedSign->node->SetActive(compared != 0);
    comparedSign->sprite = Sprites::Find("renewuiresource", compared > 0 ? "arrow_up" : "arrow_down");
    comparedSign->color = compared > 0 ? CustomColor::green : CustomColor::half;
}

void PetInventorySlot::Show(const Thing& shown) {
    InventorySlot::Show(shown);
    if (petNameLabel) petNameLabel->text = Localization::Localize(thing.Name());
}
