#include "game/items/areas/Inventory.h"

#include "game/core/state/Account.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"

static const bool here = ServerFunction::RegisterArea<Inventory_Instance, Inventory_Instance>();

TaskOf<Answer> Inventory_Instance::UpdatePotionStatus(std::optional<int> first, std::optional<int> second) {
    auto& worn = EquipmentDataHandlerVer2::Instance();
    int one = first.value_or(worn.potionSlotOne.itemData->itemID);
    int two = second.value_or(worn.potionSlotTwo.itemData->itemID);
    return Ask({.script = "WorldMap_/renew_Update_PotionStatus",
                .root = "BlessedPotionInfo",
                .form = {{"pot1id", std::to_string(one)}, {"pot2id", std::to_string(two)}},
                .bags = Consumables,
                .quiet = true});
}

Task Inventory_Instance::Again(int bag, bool openLoading) {
    InventoryDataHandler::Instance().MarkBagsStale(bag);
    return InventoryDataHandler::Instance().LoadInventoryData(bag, openLoading);
}

Task Inventory_Instance::LoadCompanionInventoryData(std::string idnum, std::string gender, bool, std::string) {
    using namespace GameInformation;
    std::optional<OtherCharacter> other;
    if (idnum != std::to_string(UserIDRandNumber) || gender != std::to_string(CharacterPlayer))
        other = {idnum, gender, "-1"};
    return PetInventoryDataHandler::Instance().LoadCompanionInventoryData(other);
}

Task Inventory_Instance::LobbyCheck() { return LobbyBadges::LobbyCheck(); }
