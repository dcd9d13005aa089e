// The table of all places where the character wears things, and putting things on and off.
#pragma once
#include "game/items/Thing.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"

struct EquipmentPlace {
    const char* type;    // the place's name in the server's answers
    int kind, itemType;  // `kind`: an ItemSlot::Kind; `itemType`: an ArmorItem::ItemType or an AccessoryType
    EquipmentSlotData EquipmentDataHandlerVer2::*own, EquipmentDataHandlerVer2::*other;
    int view;                    // which of the panel's eight cells shows it
    const char* nameInRequests;  // the place's name in requests, such as "Weapon" or "Ring2"
    bool Fits(const Thing& thing) const;
    EquipmentSlotData& SlotIn(EquipmentDataHandlerVer2& slots) const { return slots.*own; }
    Thing Worn() const { return SlotIn(EquipmentDataHandlerVer2::Instance()).Worn(); }  // by the own character
};
extern const std::array<EquipmentPlace, 16> equipmentPlaces;

// Both ask the server. They return false if it refused; then the player knows why, and nothing has changed.
TaskOf<bool> Wear(Thing thing);
TaskOf<bool> TakeOff(Thing thing);

// Call it when the bag of this kind was loaded: the worn slots take over its records, and the character's figure
// changes.
void UpdateWornThings(int kind);
