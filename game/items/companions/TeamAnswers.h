// The companions that go along with a character: the own one's, or those of somebody who is looked at.
#pragma once
#include "engine/data/Json.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"

struct CompanionTeam {
    static void ReadEntry(List<PetEquipmentSlotData>& team, const JSONNode& entry, int position,
                          const JSONNode& upgradeTable);
    static Task Load(std::optional<OtherCharacter> other = {});
};
