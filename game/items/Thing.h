// Any thing that somebody owns, as cells and panels pass it on. One of the records is set; a Thing without a record is
// empty and converts to false.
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
    // Finds the thing's present record: in a bag, worn or on a companion. Returns an empty Thing if it is gone.
    static Thing Find(int kind, int id);

    explicit operator bool() const;
    bool operator==(const Thing& other) const { return Kind() == other.Kind() && Id() == other.Id(); }
    int Kind() const;                     // an ItemSlot::Kind
    int Id() const;                       // the id of this single thing; for potions, the id of their kind
    const std::string& Name() const;      // also the key of its translation and of its picture
    int Count() const;                    // how many are in the stack; 1 if such things do not stack
    bool IsWorn() const;                  // worn by the character or a companion; for companions: in a team
    Shared<EquipmentItem> Piece() const;  // the record of a weapon, armour or costume
    Thing Copy() const;                   // with a record of its own, to show what the thing may become
};
