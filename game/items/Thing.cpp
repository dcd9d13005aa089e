#include "game/items/Thing.h"

#include "game/core/state/Currency.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"

Thing Thing::Of(Shared<WeaponItem> record) {
    return record && !record->itemName.empty() ? Thing{.weaponItemData = record} : Thing();
}
Thing Thing::Of(Shared<ArmorItem> record) {
    return record && !record->itemName.empty() ? Thing{.armorItemData = record} : Thing();
}
Thing Thing::Of(Shared<Item> record) {
    return record && !record->itemName.empty() ? Thing{.itemData = record} : Thing();
}
Thing Thing::Of(Shared<MaterialItem> record) {
    return record && !record->materialName.empty() ? Thing{.materialItemData = record} : Thing();
}
Thing Thing::Of(Shared<AccessoryItem> record) {
    return record && !record->ItemName.empty() ? Thing{.accessoryData = record} : Thing();
}
Thing Thing::Of(Shared<PetItem> record) {
    return record && !record->petName.empty() ? Thing{.petItemData = record} : Thing();
}

Thing::operator bool() const {
    return weaponItemData || armorItemData || itemData || materialItemData || accessoryData || petItemData;
}

int Thing::Kind() const {
    if (armorItemData && armorItemData->isCostume) return ItemSlot::Costume;
    return weaponItemData     ? ItemSlot::Weapon
           : armorItemData    ? ItemSlot::Armor
           : itemData         ? ItemSlot::Consumable
           : materialItemData ? ItemSlot::Material
           : accessoryData    ? ItemSlot::Accessory
           : petItemData      ? ItemSlot::Companion
                              : ItemSlot::Empty;
}

int Thing::Id() const {
    if (auto piece = Piece()) return piece->itemID;
    return itemData           ? itemData->itemID
           : materialItemData ? materialItemData->itemID
           : accessoryData    ? accessoryData->InventoryID
           : petItemData      ? petItemData->itemID
                              : 0;
}

const std::string& Thing::Name() const {
    static const std::string none;
    return weaponItemData     ? weaponItemData->itemName
           : armorItemData    ? armorItemData->itemName
           : itemData         ? itemData->itemName
           : materialItemData ? materialItemData->materialName
           : accessoryData    ? accessoryData->ItemName
           : petItemData      ? petItemData->petName
                              : none;
}

int Thing::Count() const {
    bool isKey = materialItemData && materialItemData->materialName == "Key";
    if (isKey && InventoryDataHandler::Instance().materialInventorySlot.Contains(materialItemData))
        return GameInformation::PlayerStamina;  // keys in the player's own bag are his stamina
    if (itemData) return itemData->itemCount;
    if (materialItemData) return materialItemData->materialCount;
    return *this ? 1 : 0;
}

bool Thing::IsWorn() const {
    using Status = AccessoryItem::ItemStatus;
    if (auto piece = Piece()) return piece->itemStatus == ItemStatus::EQUIPPED;
    if (accessoryData) return accessoryData->Status == Status::EQUIPPED || accessoryData->Status == Status::CEQUIPPED;
    if (petItemData)
        return petItemData->petEquipStatusPVE == ItemStatus::EQUIPPED ||
               petItemData->petEquipStatusPVP == ItemStatus::EQUIPPED;
    return itemData && itemData->itemStatus == Item::ItemStatus::EQUIPPED;
}

Shared<EquipmentItem> Thing::Piece() const {
    if (weaponItemData) return std::shared_ptr<EquipmentItem>(weaponItemData);
    return std::shared_ptr<EquipmentItem>(armorItemData);
}

Thing Thing::Copy() const {
    auto copy = [](auto record) { return record ? record.Clone() : record; };
    return {copy(weaponItemData),   copy(armorItemData), copy(itemData),
            copy(materialItemData), copy(accessoryData), copy(petItemData)};
}

// --- The things in a bag, and finding one of them

template <class T>
static List<Thing> ThingsIn(const List<Shared<T>>& bag) {
    List<Thing> things;
    for (auto& record : bag)
        if (Thing thing = Thing::Of(record)) things.Add(thing);
    return things;
}

List<Thing> InventoryDataHandler::Things(int kind) const {
    return kind == ItemSlot::Weapon       ? ThingsIn(weaponInventorySlot)
           : kind == ItemSlot::Armor      ? ThingsIn(armorInventorySlot)
           : kind == ItemSlot::Costume    ? ThingsIn(armorCostumeInventorySlot)
           : kind == ItemSlot::Consumable ? ThingsIn(itemInventorySlot)
           : kind == ItemSlot::Material   ? ThingsIn(materialInventorySlot)
           : kind == ItemSlot::Accessory  ? ThingsIn(accessoryItemSlot)
           : kind == ItemSlot::Companion  ? ThingsIn(PetInventoryDataHandler::Instance().petInventorySlotArray)
                                          : List<Thing>();
}

int InventoryDataHandler::OwnedMaterialCount(int material_EquipmentID) const {
    int count = 0;
    for (auto& stack : materialInventorySlot)
        if (stack->material_EquipmentID == material_EquipmentID) count += stack->materialCount;
    return count;
}

Thing Thing::Find(int kind, int id) {
    auto is = [&](const Thing& thing) { return thing.Kind() == kind && thing.Id() == id; };
    for (auto& thing : InventoryDataHandler::Instance().Things(kind))
        if (is(thing)) return thing;
    for (auto& place : equipmentPlaces)  // the bag of a worn thing may not be loaded yet
        if (Thing worn = place.Worn(); is(worn)) return worn;
    if (ViewedPlayer::who)  // the panels show another player's companions
        for (auto& companion : PetInventoryDataHandler::ForOtherPlayer().petInventorySlotArray)
            if (Thing other = Of(companion); is(other)) return other;
    for (auto& companion : PetInventoryDataHandler::Instance().petInventorySlotArray)
        for (auto* accessory : companion->Accessories())
            if (Thing worn = Of(*accessory); is(worn)) return worn;
    return {};
}
