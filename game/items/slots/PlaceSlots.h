// Cells of places where something is worn. While nothing is, they show what belongs there.
#pragma once
#include "game/items/slots/ItemSlot.h"

class PlaceSlot : public ItemSlot {
public:
    Ref<Image> emptyImage;
    int place = -1;  // which of its panel's
    void Show(const Thing& thing) override;
};

class EquipmentSlot : public PlaceSlot {};     // the character's and other players' gear
class PetEquipmentSlot : public PlaceSlot {};  // a companion in the team

// An accessory of a companion; another player's can be read while a finger rests on it.
class PetMaterialSlot : public PlaceSlot {
public:
    int HandledEvents() const override;
    void OnDown(Pointer& pointer) override;
    void OnUp(Pointer& pointer) override;
};
