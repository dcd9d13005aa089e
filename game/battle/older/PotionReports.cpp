#include "game/battle/older/PotionReports.h"

#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/net/Ask.h"
#include "game/net/OlderRequest.h"
#include "game/ui/ReadOnlyValue.h"

void PotionReports::UpdatePotionEquippedCount() {
    auto& worn = EquipmentDataHandlerVer2::Instance();
    for (auto* slot : {&worn.potionSlotOne, &worn.potionSlotTwo}) {
        if (slot->potionSlotStatus != PotionSlotData::SlotStatus::EQUIPPED) continue;
        for (auto& held : InventoryDataHandler::Instance().itemInventorySlot)
            if (held && held->itemID == slot->itemData->itemID) slot->itemData->itemCount = held->itemCount;
        slot->pause = 0;
    }
}

Task PotionReports::Use_Player_Potions(int inventSlot, int, int potionID) {
    if (ReadOnlyValue::LocalServer)
        co_await Ask({"UpdatePlayerData_SP/Player_UsePotions/renew_Use_Potions", "UsePotion"});
    else
        co_await OlderRequest::Post(
            "UpdatePlayerData_SP/Player_UsePotions/Use_Potions",
            {{"inventoryslot", std::to_string(inventSlot + 1)}, {"id", std::to_string(potionID)}}, [](auto&) {});
}
