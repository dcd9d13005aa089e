// Collects a piece to upgrade and up to five others to use up for it.
#pragma once
#include "game/ui/ActiveScreen.h"

class InventorySlot;

class UpgradeEquipmentScreen : public ActiveScreen {
public:
    Ref<InventorySlot> currentSlot;
    List<Ref<InventorySlot>> materialList;

    void AddInventorySlotToUpradeList(Ref<InventorySlot> slot);
    void DeactivateUpgradeSlot() {
        currentSlot = {};
        materialList.clear();
    }
    void OnBackButtonClick() { OnBack(); }
};
