#include <gtest/gtest.h>

#include "game/battle/older/PotionReports.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"

TEST(Potions, ASlotShowsWhatTheBagHolds) {
    auto make = [](int count) {
        auto potion = std::make_shared<Item>();
        potion->itemID = 700;
        potion->itemCount = count;
        return potion;
    };
    auto& slot = EquipmentDataHandlerVer2::Instance().potionSlotOne;
    slot.Put(make(1));
    slot.pause = 5;
    InventoryDataHandler::Instance().itemInventorySlot.Add(make(8));
    PotionReports::UpdatePotionEquippedCount();
    EXPECT_EQ(slot.itemData->itemCount, 8);
    EXPECT_EQ(slot.pause, 0);
    InventoryDataHandler::Instance().itemInventorySlot.clear();
    EquipmentDataHandlerVer2::Instance().InitializePotionSlotOne();
}
