#include "game/items/equipment/EquipmentDataHandlerVer2.h"

#include "game/items/Thing.h"

using Slots = EquipmentDataHandlerVer2;
using enum EquipmentSlotData::EquipType;

constexpr std::pair<EquipmentSlotData::EquipType, Shared<ArmorItem> EquipmentSlotData::*> armorFields[] = {
    {SHIRT, &EquipmentSlotData::shirtItemData},
    {GAUNTLET, &EquipmentSlotData::gauntletItemData},
    {PANTS, &EquipmentSlotData::pantsItemData},
    {SHOES, &EquipmentSlotData::shoesItemData},
    {HEAD, &EquipmentSlotData::helmItemData},
    {WEAPONCOSTUME, &EquipmentSlotData::weaponCostumeData},
    {BACK, &EquipmentSlotData::backItemData},
    {AURAEFFECT, &EquipmentSlotData::auraEffectItemData},
    {TITLECOSTUME, &EquipmentSlotData::titleCostumeItemData},
    {FOLLOWER, &EquipmentSlotData::followerItemData}};
constexpr std::pair<EquipmentSlotData::EquipType, Shared<AccessoryItem> EquipmentSlotData::*> accessoryFields[] = {
    {NECKLACE, &EquipmentSlotData::necklaceData},
    {RING1, &EquipmentSlotData::ring1Data},
    {RING2, &EquipmentSlotData::ring2Data}};

// Calls `use` with the slot's own record, whatever its kind.
template <class Slot, class Use>
static void VisitItemRecord(Slot& slot, Use use) {
    if (slot.equipType == WEAPON) use(slot.weaponItemData);
    for (auto& [kind, field] : armorFields)
        if (kind == slot.equipType) use(slot.*field);
    for (auto& [kind, field] : accessoryFields)
        if (kind == slot.equipType) use(slot.*field);
}

EquipmentSlotData::EquipmentSlotData(EquipType type) : slotIndex(-1), equipType(type) { Put({}); }

Thing EquipmentSlotData::Worn() const {
    Thing worn;
    VisitItemRecord(*this, [&](auto& record) { worn = Thing::Of(record); });
    return worn;
}

void EquipmentSlotData::Put(const Thing& thing) {
    equipSlotStatus = thing ? SlotStatus::EQUIPPED : SlotStatus::EMPTY;
    auto put = [&]<class T>(Shared<T>& place, const Shared<T>& record) {
        place = record ? record : Shared<T>::New();
        if (record) slotIndex = record->slotIndex;
    };
    VisitItemRecord(*this, [&]<class T>(Shared<T>& place) {
        if constexpr (std::is_same_v<T, WeaponItem>)
            put(place, thing.weaponItemData);
        else if constexpr (std::is_same_v<T, ArmorItem>)
            put(place, thing.armorItemData);
        else
            put(place, thing.accessoryData);
    });
}

EquipmentDataHandlerVer2& EquipmentDataHandlerVer2::Instance() {
    static EquipmentDataHandlerVer2 instance;
    return instance;
}

struct SlotRow {
    EquipmentSlotData Slots::*slot;
    EquipmentSlotData::EquipType kind;
};
constexpr SlotRow own[] = {{&Slots::weaponSlot, WEAPON},
                           {&Slots::shirtSlot, SHIRT},
                           {&Slots::pantsSlot, PANTS},
                           {&Slots::gauntletSlot, GAUNTLET},
                           {&Slots::helmSlot, HEAD},
                           {&Slots::shoesSlot, SHOES},
                           {&Slots::necklaceSlot, NECKLACE},
                           {&Slots::ring1Slot, RING1},
                           {&Slots::ring2Slot, RING2},
                           {&Slots::weaponCostumeSlot, WEAPONCOSTUME},
                           {&Slots::shirtCostumeSlot, SHIRT},
                           {&Slots::pantsCostumeSlot, PANTS},
                           {&Slots::gauntletCostumeSlot, GAUNTLET},
                           {&Slots::headCostumeSlot, HEAD},
                           {&Slots::shoesCostumeSlot, SHOES},
                           {&Slots::backCostumeSlot, BACK},
                           {&Slots::auraEffectCostumeSlot, AURAEFFECT},
                           {&Slots::titleCostumeSlot, TITLECOSTUME},
                           {&Slots::followerSlot, FOLLOWER}};
constexpr SlotRow others[] = {{&Slots::otherWeaponSlot, WEAPON},
                              {&Slots::otherShirtSlot, SHIRT},
                              {&Slots::otherPantsSlot, PANTS},
                              {&Slots::otherGauntletSlot, GAUNTLET},
                              {&Slots::otherHelmSlot, HEAD},
                              {&Slots::otherShoesSlot, SHOES},
                              {&Slots::othernecklaceSlot, NECKLACE},
                              {&Slots::otherring1Slot, RING1},
                              {&Slots::otherring2Slot, RING2},
                              {&Slots::otherWeaponCostumeSlot, WEAPONCOSTUME},
                              {&Slots::otherShirtCostumeSlot, SHIRT},
                              {&Slots::otherPantsCostumeSlot, PANTS},
                              {&Slots::otherHeadCostumeSlot, HEAD},
                              {&Slots::otherBackCostumeSlot, BACK},
                              {&Slots::otherAuraEffectCostumeSlot, AURAEFFECT},
                              {&Slots::otherTitleCostumeSlot, TITLECOSTUME},
                              {&Slots::otherFollowerSlot, FOLLOWER}};

static void EmptySlot(Slots& store, const SlotRow& row) {
    store.*row.slot = EquipmentSlotData(row.kind);
    (store.*row.slot).slotIndex = 0;
}

void EquipmentDataHandlerVer2::InitializeEquipment() {
    for (auto& row : own) EmptySlot(*this, row);
    InitializePotionSlotOne();
    InitializePotionSlotTwo();
    ResetOtherPlayerEquipmentHandlers();
}

void EquipmentDataHandlerVer2::ResetEquippedItems() {
    weaponSlot.weaponItemData = Shared<WeaponItem>::New();
    for (auto* piece :
         {&shirtSlot.shirtItemData, &pantsSlot.pantsItemData, &gauntletSlot.gauntletItemData, &shoesSlot.shoesItemData})
        *piece = Shared<ArmorItem>::New();
}

void EquipmentDataHandlerVer2::ResetOtherPlayerEquipmentHandlers() {
    for (auto& row : others) EmptySlot(*this, row);
}

void PotionSlotData::Put(Shared<Item> potion) {
    potionSlotStatus = potion ? SlotStatus::EQUIPPED : SlotStatus::EMPTY;
    SlotIndex = potion ? potion->slotIndex : 0;
    itemData = potion ? potion : Shared<Item>::New();
}
bool PotionSlotData::HasPotions() const { return potionSlotStatus == SlotStatus::EQUIPPED && itemData->itemCount > 0; }
void EquipmentDataHandlerVer2::Empty(PotionSlotData& slot) { slot.Put({}); }

float EquipmentDataHandlerVer2::GetItemHitRate() const {
    float sum = weaponSlot.weaponItemData->hitRate;
    for (auto* armor : {&shirtSlot.shirtItemData, &pantsSlot.pantsItemData, &gauntletSlot.gauntletItemData,
                        &helmSlot.helmItemData, &shoesSlot.shoesItemData})
        sum += (*armor)->hitRate;
    return sum;
}
