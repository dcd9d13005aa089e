#include "game/items/older/OlderBag.h"

#include <cmath>

#include "engine/data/Format.h"
#include "game/items/inventory/InventoryDataHandler.h"

void OlderBag::AddItemItem(int index, Shared<Item> itemItemData) {
    auto& bag = InventoryDataHandler::Instance().itemInventorySlot;
    if (index < 0 || index >= bag.Count() || !itemItemData) return;
    itemItemData->slotState = ParentInventorySlotData::SlotState::OCCUPIED;
    bag[index] = std::move(itemItemData);
}

static constexpr float growth = 1.054f;

int OlderBag::GetFragmentValue(const EquipmentItem& piece, int equipmentLevel) {
    auto& tables = InventoryDataHandler::Instance();
    float value = 0;
    for (int i = 0; i < tables.createAndinsertGemstoneRequiredLevel.Count(); i++)
        if (tables.createAndinsertGemstoneRequiredLevel[i] == std::to_string(equipmentLevel))
            value = float(ToIntOr0(tables.createAndinsertGemstoneFragRequired[i]));
    for (int star = 1; star < int(piece.itemGrade); star++) value *= growth;
    return int(std::nearbyint(value));
}

int OlderBag::GetFragmentValueV2(const EquipmentItem& piece, int equipmentLevel) {
    auto& needed = InventoryDataHandler::Instance().createAndinsertGemstoneFragRequired;
    float value = needed.empty() ? 0 : float(ToDoubleOr0(needed[0]));
    for (int star = 1; star < int(piece.itemGrade); star++) value = std::nearbyint(value) * growth;
    value = std::nearbyint(value);
    for (int level = 1; level < equipmentLevel; level++) value = std::nearbyint(value * growth);
    return int(value);
}

Ref<SkeletonAnimation> OlderBag::GetLobbySkeletonAnimation() {
    Ref<Node> player = Node::FindTagged("Player");
    return player ? player->GetInChildren<SkeletonAnimation>() : Ref<SkeletonAnimation>();
}
