// Cells for the places where things are worn. An empty one shows a sign of what belongs there.
#pragma once
#include "game/items/slots/ItemSlot.h"

class PlaceSlot : public ItemSlot {
public:
    Ref<Image> emptyImage;
    int place = -1;  // the cell's index on the panel
    void Show(const Thing& thing) override;
};

class EquipmentSlot : public PlaceSlot {};     // the character's and other players' gear
class PetEquipmentSlot : public PlaceSlot {};  // a companion in the team

// An accessory of a companion. If it is another player's, its details are shown while a finger rests on it.
class PetMaterialSlot : public PlaceSlot {
public:
    int HandledEvents() const override;
    void OnDown(Pointer& pointer) override;
    void OnUp(Pointer& pointer) override;
};
