#include "game/items/slots/PlaceSlots.h"

#include "engine/ui/Graphics.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/items/companions/CompanionDetailScreen.h"
#include "game/items/equipment/PartyOtherEquipmentTouchHold.h"

FIELDS(PlaceSlot, ItemSlot, emptyImage, place)
FIELDS(EquipmentSlot, PlaceSlot)
FIELDS(PetEquipmentSlot, PlaceSlot)
FIELDS(PetMaterialSlot, PlaceSlot)

void PlaceSlot::Show(const Thing& shown) {
    ItemSlot::Show(shown);
    if (emptyImage) emptyImage->SetEnabled(!thing);
}

int PetMaterialSlot::HandledEvents() const { return ViewedPlayer::who ? Down | Up : PlaceSlot::HandledEvents(); }
void PetMaterialSlot::OnDown(Pointer&) {
    if (ViewedPlayer::who && thing)
        PartyOtherEquipmentTouchHold::FillInfoBox(*node->GetInParents<CompanionDetailScreen>()->EquipmentDetailObj,
                                                  thing);
}
void PetMaterialSlot::OnUp(Pointer&) {
    node->GetInParents<CompanionDetailScreen>()->EquipmentDetailObj->SetActive(false);
}
