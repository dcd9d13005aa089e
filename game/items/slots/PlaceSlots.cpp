#include "game/items/slots/PlaceSlots.h"

#include "engine/ui/Graphics.h"

FIELDS(PlaceSlot, ItemSlot, emptyImage, place)
FIELDS(EquipmentSlot, PlaceSlot)
FIELDS(PetEquipmentSlot, PlaceSlot)
FIELDS(PetMaterialSlot, PlaceSlot)

void PlaceSlot::Show(const Thing& shown) {
    ItemSlot::Show(shown);
    if (emptyImage) emptyImage->SetEnabled(!thing);
}
