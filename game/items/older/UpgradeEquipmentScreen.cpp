#include "game/items/older/UpgradeEquipmentScreen.h"

#include "game/items/slots/BagSlots.h"

FIELDS(UpgradeEquipmentScreen, ActiveScreen, currentSlot, materialList)
CALLS(UpgradeEquipmentScreen, OnBackButtonClick)

void UpgradeEquipmentScreen::AddInventorySlotToUpradeList(Ref<InventorySlot> slot) {
    if (materialList.Count() < 5) materialList.Add(slot);
}
