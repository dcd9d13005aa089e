#include "game/items/areas/GemStone.h"

#include "game/items/areas/Numbers.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/WWWUtility.h"

static const bool here = ServerFunction::RegisterArea<GemStone_Instance, GemStone_Instance>();

enum Process { unlock = 1, create, insert, upgrade };

static int BagBitOf(int inventoryType) { return inventoryType; }  // weapons and armour have the same numbers there

static FormFields WithChecksum(FormFields form, std::int64_t sum) {
    form.emplace_back("encodeClient", std::to_string(CEncryption::createEncode(int(std::uint32_t(sum)))));
    return form;
}

TaskOf<Answer> GemStone_Instance::Create_Gemstone(int fragmentIDToSend, int sandIDToSend) {
    return Ask({.script = "Material/renew_Create_Gemstone",
                .root = "CreateGemstone",
                .form = WithChecksum(
                    Numbers({{"processtype", create}, {"fragID", fragmentIDToSend}, {"sandID", sandIDToSend}}),
                    std::int64_t(create) + fragmentIDToSend + sandIDToSend),
                .bags = renewInventory::Materials,
                .words = {{-67, "Not enough material"}}});
}

TaskOf<Answer> GemStone_Instance::Unlock_GemstoneSlot(int inventoryType, int itemID, int gemStoneIndex) {
    return Ask({.script = "Material/renew_Unlock_Equipment_GemstoneSlot",
                .root = "UnlockGemstoneSlot",
                .form = Numbers({{"processtype", unlock},
                                 {"slot", gemStoneIndex + 1},
                                 {"inventorytype", inventoryType},
                                 {"itemid", itemID}}),
                .bags = BagBitOf(inventoryType) | renewInventory::Materials | renewInventory::Consumables,
                .words = {{-47, "insufficient requirements"}}});
}

TaskOf<Answer> GemStone_Instance::Insert_Gemstone(int inventoryType, int itemID, int addGemIndex, int addGemId,
                                                  int addGemFragmentId) {
    int slot = addGemIndex + 1;
    return Ask({.script = "Material/renew_Insert_Gemstone",
                .root = "InsertGemstone",
                .form = WithChecksum(Numbers({{"processtype", insert},
                                              {"inventorytype", inventoryType},
                                              {"itemid", itemID},
                                              {"gemslot", slot},
                                              {"frageqid", addGemFragmentId},
                                              {"matid", addGemId}}),
                                     std::int64_t(slot) + itemID + addGemFragmentId + inventoryType),
                .bags = BagBitOf(inventoryType) | renewInventory::Materials,
                .words = {{-49, "insufficient requirements"}, {-2, "erro db"}}});
}

TaskOf<Answer> GemStone_Instance::Upgrade_Gemstone(int inventoryType, int itemID, int gemId) {
    return Ask(
        {.script = "Material/renew_Upgrade_Gemstone",
         .root = "UpgradeGemstone",
         .form = WithChecksum(
             Numbers(
                 {{"processtype", upgrade}, {"inventorytype", inventoryType}, {"itemid", itemID}, {"matid", gemId}}),
             std::int64_t(itemID) + gemId + inventoryType),
         .bags = BagBitOf(inventoryType) | renewInventory::Materials,
         .words = {{-50, "Insufficient Requirements."}}});
}

TaskOf<Answer> GemStone_Instance::Remove_Gemstone(int inventoryType, int gemId) {
    return Ask({.script = "Material/renew_Remove_Gemstone",
                .root = "RemoveGemstone",
                .form = Numbers({{"gemItemId", gemId}, {"inventoryType", inventoryType}}),
                .bags = BagBitOf(inventoryType) | renewInventory::Materials});
}
