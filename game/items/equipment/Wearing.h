// The places where the character wears something, in one table: putting on, taking off, drawing and dressing go over
// it.
#pragma once
#include "game/items/Thing.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"

struct EquipmentPlace {
    const char* type;    // as servers call it
    int kind, itemType;  // ItemSlot::Kind; ArmorItem::ItemType, or AccessoryType
    EquipmentSlotData EquipmentDataHandlerVer2::*own, EquipmentDataHandlerVer2::*other;
    int view;              // which of the panel's eight
    const char* saveType;  // "Weapon", "Ring2"
    bool Fits(const Thing& thing) const;
};
extern const std::array<EquipmentPlace, 16> equipmentPlaces;

// Ask the server. False: refused, the player knows why, and nothing has changed.
TaskOf<bool> Wear(Thing thing);
TaskOf<bool> TakeOff(Thing thing);

// The bag of this kind came anew: what is worn are its records, and the character looks so.
void UpdateWornThings(int kind);
