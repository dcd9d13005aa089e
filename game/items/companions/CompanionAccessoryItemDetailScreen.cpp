#include "game/items/companions/CompanionAccessoryItemDetailScreen.h"

#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/CompanionDetailScreen.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/detail/ThingWork.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CompanionAccessoryItemDetailScreen, BenchScreen, itemSlot, ItemName, ItemMainOptionText, ItemOptionsText,
       workButtons)
CALLS(CompanionAccessoryItemDetailScreen, OnUnEquipButtonClick)

void CompanionAccessoryItemDetailScreen::StartWithThing(const Thing& thing) {
    id = thing.Id();
    UIScreenManager::Redraw();
}

auto CompanionAccessoryItemDetailScreen::FindWornPlace() const -> std::optional<WornPlace> {
    for (auto& pet : PetInventoryDataHandler::Instance().petInventorySlotArray) {
        auto worn = pet->Accessories();
        for (std::size_t i = 0; i < worn.size(); i++)
            if (Thing thing = Thing::Of(*worn[i]); thing && thing.Id() == id) return WornPlace{pet->itemID, int(i) + 1};
    }
    return {};
}

void CompanionAccessoryItemDetailScreen::Redraw() {
    Thing thing = Thing::Find(ItemSlot::Accessory, id);
    // The accessory can be gone, since an upgrade with a charm can destroy it.
    if (id && !thing) return UIScreenManager::Instance()->ForceHide(ScreenName());
    itemSlot->Show(thing);
    if (!thing) return;
    const AccessoryItem& one = *thing.accessoryData;
    ItemName->text =
        Localization::Localize(one.ItemName) + "  [" + Localization::Localize(std::string(EnumName(one.Grade))) + "]";
    ItemMainOptionText->text = one.MainOptionContents(one.MainOption.OptionKinds, one.MainOption.Value);
    for (int i = 0; i < ItemOptionsText.Count(); i++)
        ItemOptionsText[i]->text = i < one.SubOptions.Count() ? OptionText(one, i) : "";
    ThingWork::Offer(workButtons, thing);
}

void CompanionAccessoryItemDetailScreen::OnUnEquipButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (!InventoryDataHandler::Instance().InventoryFullCheck(InventoryDataHandler::InventoryType::ACCESSORY))
        StartTask(Work(TakeOff()));
}

Task CompanionAccessoryItemDetailScreen::TakeOff() {
    auto worn = FindWornPlace();
    if (worn && !co_await CompanionDetailScreen::TakeOff(worn->companionId, id, worn->place)) co_return;
    busy = false;  // otherwise `OnBack` would do nothing
    OnBack();
}
