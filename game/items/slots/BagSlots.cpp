#include "game/items/slots/BagSlots.h"

#include "engine/ui/Graphics.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/text/Localization.h"
#include "game/items/BenchScreen.h"
#include "game/items/companions/CompanionDetailScreen.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/ui/CustomColor.h"
#include "game/ui/UIScreenManager.h"

FIELDS(InventorySlot, ItemSlot, equippedLabel, cancelLabel, blackOverlaySprite, checkMark, comparedSign, newSign)
FIELDS(PetInventorySlot, InventorySlot, petNameLabel, typeImage, chosenFrame)

void InventorySlot::Show(const Thing& shown) {
    ItemSlot::Show(shown);
    SetMark(thing ? BenchScreen::Mark(thing) : BagItemMark::None);
}

static bool IsWorn(const Thing& thing) {  // of companions, only the team for stages counts
    return thing.petItemData ? thing.petItemData->petEquipStatusPVE == ItemStatus::EQUIPPED : thing.IsWorn();
}

void InventorySlot::SetMark(BagItemMark mark) {
    bool isSelected = mark == BagItemMark::Selected;  // a word says so, in place of "Equipped" and the foot
    bool showsWorn = !isSelected && IsWorn(thing);
    if (equippedLabel) equippedLabel->node->SetActive(showsWorn);
    if (cancelLabel) cancelLabel->node->SetActive(isSelected);
    ShowFoot(!isSelected);
    if (checkMark) checkMark->SetActive(mark == BagItemMark::Checked);
    if (!blackOverlaySprite) return;
    std::optional<State> cover;
    if (mark != BagItemMark::None)
        cover = Chosen;
    else if (thing && BenchScreen::IsUnusableForOpenPanels(thing))
        cover = Unusable;
    else if (showsWorn)
        cover = Worn;
    if (cover) SetCover(blackOverlaySprite, *cover);
    blackOverlaySprite->node->SetActive(cover.has_value());
}

void InventorySlot::SetSigns(int comparison, bool isNew) {
    newSign->SetActive(isNew);
    comparedSign->node->SetActive(comparison != 0);
    comparedSign->sprite = Sprites::Find("renewuiresource", comparison > 0 ? "arrow_up" : "arrow_down");
    comparedSign->color = comparison > 0 ? CustomColor::green : CustomColor::half;
}

static std::string PlaceInTeam(int id) {
    auto& teams = PetPVEEquipmentDataHandler::Instance();
    for (auto& slot : ViewedPlayer::who ? teams.petOtherEquipSlotArray : teams.petEquipSlotArray)
        if (slot.petItemData->itemID == id) return std::to_string(slot.nMySlotIndex + 1);
    return "E";
}

void PetInventorySlot::Show(const Thing& shown) {
    InventorySlot::Show(shown);
    if (petNameLabel) petNameLabel->text = Localization::Localize(thing.Name());
    auto screens = UIScreenManager::Instance();
    if (thing.IsWorn() && equippedLabel) {
        bool showsPlace = !screens->IsVisible("CompanionDetailPanel");
        equippedLabel->text = showsPlace ? PlaceInTeam(thing.Id()) : Localization::Localize("Team");
    }
    if (typeImage) {
        typeImage->node->SetActive(bool(thing));
        if (thing) typeImage->sprite = CompanionFigure::ClassIcon(thing.petItemData->petType);
    }
    if (chosenFrame)
        chosenFrame->SetActive(thing && screens->IsVisible("CompanionDetailPanel") &&
                               thing.Id() == CompanionDetailScreen::selected);
}
