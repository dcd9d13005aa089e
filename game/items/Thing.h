// Anything owned, as cells and panels pass it on. One of the records is set; if none is, it tests false.
#pragma once
#include "game/items/companions/PetItem.h"

struct Thing {
    Shared<WeaponItem> weaponItemData;
    Shared<ArmorItem> armorItemData;  // costumes too
    Shared<Item> itemData;
    Shared<MaterialItem> materialItemData;
    Shared<AccessoryItem> accessoryData;
    Shared<PetItem> petItemData;

    // None for a free slot of a bag.
    static Thing Of(Shared<WeaponItem> record);
    static Thing Of(Shared<ArmorItem> record);
    static Thing Of(Shared<Item> record);
    static Thing Of(Shared<MaterialItem> record);
    static Thing Of(Shared<AccessoryItem> record);
    static Thing Of(Shared<PetItem> record);
    static Thing Find(int kind, int id);  // as it is now, in its bag, worn, or on a companion

    explicit operator bool() const;
    bool operator==(const Thing& other) const { return Kind() == other.Kind() && Id() == other.Id(); }
    int Kind() const;                     // ItemSlot::Kind
    int Id() const;                       // of this very one, accessories too
    const std::string& Name() const;      // its key among the texts, and its picture's name
    int Count() const;                    // of a stack; 1 for what does not stack
    bool IsWorn() const;                  // by anybody, or in a team
    Shared<EquipmentItem> Piece() const;  // weapon, armour or costume
    Thing Copy() const;                   // to show what may become of it
};
