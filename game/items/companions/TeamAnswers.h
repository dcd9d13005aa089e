// The companions that go along with a character: the own one's, or those of somebody who is looked at.
#pragma once
#include "engine/data/Json.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"

struct OtherCharacter {  // as the hub knows it; "-1" for what it does not know
    std::string number, gender, name;
};

struct CompanionTeam {
    static void ReadEntry(List<PetEquipmentSlotData>& team, const JSONNode& entry, int position,
                          const JSONNode& upgradeTable);
    static Task Load(std::optional<OtherCharacter> other = {});
};
