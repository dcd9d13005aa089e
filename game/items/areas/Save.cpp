#include "game/items/areas/Save.h"

#include "game/battle/buffs/BuffManager.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/WWWUtility.h"

static const bool here = ServerFunction::RegisterArea<Save_Instance, Save_Instance>();

static bool hasUnsavedPotions = false;

static Task SavePotionCounts() {
    while (hasUnsavedPotions) {
        hasUnsavedPotions = false;
        auto& worn = EquipmentDataHandlerVer2::Instance();
        const Item &one = *worn.potionSlotOne.itemData, &two = *worn.potionSlotTwo.itemData;
        bool isDrunkUp = (one.itemID && one.itemCount < 1) || (two.itemID && two.itemCount < 1);
        co_await WWWUtility::Post("LoadPlayerData_SP/Player_Potion/renew_GetUsePotion",
                                  {{"uuid", GameInformation::userUniqueID},
                                   {"pot1ID", std::to_string(one.itemID)},
                                   {"pot2ID", std::to_string(two.itemID)},
                                   {"pot1count", std::to_string(one.itemCount)},
                                   {"pot2count", std::to_string(two.itemCount)}});
        auto& bags = InventoryDataHandler::Instance();
        // The potion was the last one of its stack, so the server has removed the stack.
        if (isDrunkUp) bags.MarkBagsStale(bags.BagForKind(ItemSlot::Consumable).requestBit);
    }
}

Task Save_Instance::SavePotion() {
    static TaskHandle saving;
    hasUnsavedPotions = true;  // a save under way sends the new counts next
    if (!saving.Running()) saving = CoroutineHandler::Instance()->RunCoroutine(SavePotionCounts());
    co_await Until([] { return !saving.Running(); });
}

TaskOf<Answer> Save_Instance::SaveCompanionAccessory(std::string CompanionData) {
    return Ask({.script = "UpdatePlayerData_SP/Player_Equipment/renew_Saving_Companion_Equipment_Inventory_Status",
                .root = "SaveCompanionAccessoryEquipment",
                .form = {{"data", std::move(CompanionData)}},
                .bags = InventoryDataHandler::Instance().BagForKind(ItemSlot::Accessory).requestBit |
                        InventoryDataHandler::Instance().BagForKind(ItemSlot::Companion).requestBit,
                .take = [](const JSONNode&) { BuffManager::CallPower(); }});
}

TaskOf<Answer> Save_Instance::SavingCompanionStatus(std::function<void()> SucessAction, std::string CompanionData,
                                                    bool) {
    return Ask({.script = "UpdatePlayerData_SP/Player_Equipment/renew_Saving_Player_Companion_Inventory_Status",
                .root = "SavePlayerCompanionStatus",
                .form = {{"data", std::move(CompanionData)}},
                .quiet = true,
                .take = [SucessAction](const JSONNode&) {
                    BuffManager::CallPower();
                    if (SucessAction) SucessAction();
                }});
}
