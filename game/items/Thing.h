// Any thing that somebody owns, as cells and panels pass it on. One of the records is set; a Thing without any tests
// false.
#pragma once
#include "game/items/companions/PetItem.h"

struct Thing {
    Shared<WeaponItem> weaponItemData;
    Shared<ArmorItem> armorItemData;  // costumes too
    Shared<Item> itemData;
    Shared<MaterialItem> materialItemData;
    Shared<AccessoryItem> accessoryData;
    Shared<PetItem> petItemData;

    // A Thing for this record; an empty one for the record of a free slot in a bag.
    static Thing Of(Shared<WeaponItem> record);
    static Thing Of(Shared<ArmorItem> record);
    static Thing Of(Shared<Item> record);
    static Thing Of(Shared<MaterialItem> record);
    static Thing Of(Shared<AccessoryItem> record);
    static Thing Of(Shared<PetItem> record);
    static Thing Find(int kind, int id);  // its present record: in a bag, worn or on a companion; none: it is gone

    explicit operator bool() const;
    bool operator==(const Thing& other) const { return Kind() == other.Kind() && Id() == other.Id(); }
    int Kind() const;                     // ItemSlot::Kind
    int Id() const;                       // of this single thing; potions have the number of their kind
    const std::string& Name() const;      // also the key of its translation and of its picture
    int Count() const;                    // how many are in the stack; 1 if such things do not stack
    bool IsWorn() const;                  // by the character or a companion; companions: in a team
    Shared<EquipmentItem> Piece() const;  // the record of a weapon, armour or costume
    Thing Copy() const;                   // with a record of its own, to show what the thing may become
};
