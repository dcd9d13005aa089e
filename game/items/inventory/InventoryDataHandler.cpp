#include "game/items/inventory/InventoryDataHandler.h"

#include "game/core/state/Display.h"
#include "game/core/text/Localization.h"

using namespace GameInformation;

InventoryDataHandler& InventoryDataHandler::Instance() {
    static InventoryDataHandler instance;
    return instance;
}

template <class T>
static void ReplaceWithLockedSlots(List<Shared<T>>& bag, int count) {
    bag.clear();
    for (int i = 0; i < count; i++) {
        auto record = Shared<T>::New();
        record->slotIndex = i;
        record->slotState = ParentInventorySlotData::SlotState::LOCKED;
        bag.Add(record);
    }
}

void InventoryDataHandler::InitializeWeaponTab() {
    ReplaceWithLockedSlots(weaponInventorySlot, Weapon_UnlockInventory_Count);
    for (auto& weapon : weaponInventorySlot) weapon->itemStatus = ItemStatus::UNEQUIPPED;
}
void InventoryDataHandler::InitializeArmorTab() {
    ReplaceWithLockedSlots(armorInventorySlot, Armor_UnlockInventory_Count);
}
void InventoryDataHandler::InitializeArmorCostume() {
    ReplaceWithLockedSlots(armorCostumeInventorySlot, Costum_UnlockInventory_Count);
}
void InventoryDataHandler::InitializeItemsTab() {
    ReplaceWithLockedSlots(itemInventorySlot, Consumables_UnlockInventory_Count);
    for (auto& item : itemInventorySlot) item->itemStatus = Item::ItemStatus::UNEQUIPPED;
}
void InventoryDataHandler::InitializeJewelsTab() { ReplaceWithLockedSlots(jewelsInventorySlot, 160); }
void InventoryDataHandler::InitializeMaterialTab() {
    ReplaceWithLockedSlots(materialInventorySlot, Material_UnlockInventory_Count);
}

void InventoryDataHandler::InitializeAccessoryTab() {
    int had = accessoryItemSlot.Count();
    accessoryItemSlot.resize(std::size_t(std::max(0, Accessory_UnlockInventory_Count)));
    for (int i = had; i < accessoryItemSlot.Count(); i++) {
        auto record = accessoryItemSlot[i] = Shared<AccessoryItem>::New();
        record->slotIndex = i;
        record->slotState = ParentInventorySlotData::SlotState::EMPTY;
    }
}

void InventoryDataHandler::InitializeAllTabs() {
    InitializeWeaponTab();
    InitializeArmorTab();
    InitializeItemsTab();
    InitializeJewelsTab();
    InitializeMaterialTab();
    InitializeAccessoryTab();
    InitializeArmorCostume();
}

void InventoryDataHandler::Clear() {
    firstLoadWeapon = firstLoadArmor = firstLoadItem = firstLoadJewel = firstLoadMaterial = firstLoadAccessory =
        firstLoadArmorCostume = firstLoadEvent = false;
    weaponInventorySlot.clear();
    armorInventorySlot.clear();
    armorCostumeInventorySlot.clear();
    itemInventorySlot.clear();
    jewelsInventorySlot.clear();
    materialInventorySlot.clear();
    accessoryItemSlot.clear();
}

template <class T>
static void PutIntoFreeSlots(List<Shared<T>>& bag, const List<Shared<T>>& items) {
    auto next = items.begin();
    for (auto& slot : bag) {
        if (next == items.end()) return;
        if (slot->slotState == ParentInventorySlotData::SlotState::FULL) continue;
        slot = *next;
        ++next;
        slot->slotState = ParentInventorySlotData::SlotState::FULL;
    }
}
void InventoryDataHandler::AddItem(const List<Shared<WeaponItem>>& items) {
    PutIntoFreeSlots(weaponInventorySlot, items);
}
void InventoryDataHandler::AddItem(bool isCostume, const List<Shared<ArmorItem>>& items) {
    PutIntoFreeSlots(isCostume ? armorCostumeInventorySlot : armorInventorySlot, items);
}

Shared<AccessoryItem> InventoryDataHandler::GetAccessory(int inventoryID) const {
    for (auto& accessory : accessoryItemSlot)
        if (accessory->itemID == inventoryID) return accessory;
    return {};
}

std::string InventoryDataHandler::TranslateItemName(const std::string& name, bool isUniliteral) {
    return Localization::LocalizeItemName(name, isUniliteral);
}

Color InventoryDataHandler::GradeColor(std::string_view grade) {
    static constexpr std::pair<std::string_view, Color> colors[] = {{"TWOSTAR", {0, 1, 0, 1}},
                                                                    {"THREESTAR", {0, 0, 1, 1}},
                                                                    {"FOURSTAR", {1, 0, 0, 1}},
                                                                    {"FIVESTAR", {1, 0, 1, 1}},
                                                                    {"SIXSTAR", {1, 235 / 255.f, 4 / 255.f, 1}}};
    for (auto& [word, color] : colors)
        if (word == grade) return color;
    return {1, 1, 1, 1};
}
