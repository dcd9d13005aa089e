// What the character wears. The slots called "other..." hold what another player wears while his details are shown.
// Every slot holds a record, an empty one if nothing is worn there.
#pragma once
#include "game/core/records/AccessoryItem.h"

struct Thing;

struct EquipmentSlotData {
    enum class SlotStatus { EMPTY, EQUIPPED, SIZE };
    enum class EquipType {
        EMPTY,
        WEAPON,
        SHIRT,
        GAUNTLET,
        PANTS,
        SHOES,
        HELM,
        SIZE,
        NECKLACE,
        RING1,
        RING2,
        HEAD,
        WEAPONCOSTUME,
        BACK,
        AURAEFFECT,
        TITLECOSTUME,
        FOLLOWER
    };

    EquipmentSlotData() = default;
    explicit EquipmentSlotData(EquipType type);  // with an empty record in the field of its kind

    int slotIndex = 0;  // index of the piece in its bag
    SlotStatus equipSlotStatus = SlotStatus::EMPTY;
    EquipType equipType = EquipType::EMPTY;
    // Only the record of the slot's own kind is set.
    Shared<WeaponItem> weaponItemData;
    Shared<ArmorItem> weaponCostumeData, shirtItemData, gauntletItemData, pantsItemData, shoesItemData, helmItemData,
        backItemData, auraEffectItemData, titleCostumeItemData, followerItemData;
    Shared<AccessoryItem> necklaceData, ring1Data, ring2Data;

    Thing Worn() const;            // empty if nothing is worn here
    void Put(const Thing& thing);  // keeps the bag's own record, not a copy; an empty thing empties the slot
};

struct PotionSlotData {
    enum class SlotStatus { EMPTY, EQUIPPED, SIZE };
    SlotStatus potionSlotStatus = SlotStatus::EMPTY;
    Shared<Item> itemData;
    int SlotIndex = 0;  // index of the potion in the bag of consumables
    float pause = 0;    // seconds until the next potion of this slot in a fight, whatever kind is put here

    void Put(Shared<Item> potion);  // keeps the bag's own record, not a copy; null empties the slot
    bool HasPotions() const;        // true: some are left
};

class EquipmentDataHandlerVer2 {
public:
    using Slot = EquipmentSlotData;
    static EquipmentDataHandlerVer2& Instance();
    EquipmentDataHandlerVer2() { InitializeEquipment(); }

    Slot weaponSlot, shirtSlot, pantsSlot, gauntletSlot, helmSlot, shoesSlot;
    Slot necklaceSlot, ring1Slot, ring2Slot;
    Slot weaponCostumeSlot, shirtCostumeSlot, pantsCostumeSlot, gauntletCostumeSlot, headCostumeSlot, shoesCostumeSlot,
        backCostumeSlot, auraEffectCostumeSlot, titleCostumeSlot, followerSlot;
    PotionSlotData potionSlotOne, potionSlotTwo;  // for health, for mana

    Slot otherWeaponSlot, otherShirtSlot, otherPantsSlot, otherGauntletSlot, otherHelmSlot, otherShoesSlot;
    Slot othernecklaceSlot, otherring1Slot, otherring2Slot;
    Slot otherWeaponCostumeSlot, otherShirtCostumeSlot, otherPantsCostumeSlot, otherHeadCostumeSlot,
        otherBackCostumeSlot, otherAuraEffectCostumeSlot, otherTitleCostumeSlot, otherFollowerSlot;

    void ResetEquippedItems();   // empties weapon, shirt, trousers, gauntlets and shoes alone
    void InitializeEquipment();  // empties all slots, also those of potions and of another player
    void InitializePotionSlotOne() { Empty(potionSlotOne); }
    void InitializePotionSlotTwo() { Empty(potionSlotTwo); }
    void ResetOtherPlayerEquipmentHandlers();

    float GetItemHitRate() const;  // the hit rate of weapon and armour together

private:
    static void Empty(PotionSlotData& slot);
};
