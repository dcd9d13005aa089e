// How what is worn looks.
#pragma once
#include "game/core/figure/Outfit.h"
#include "game/core/records/ItemRecords.h"

Outfit WornOutfit(bool ofOtherPlayer);  // the own character's, or that of the player who is looked at
void UpdateCharacterLook();             // the own one did change: its figure, what the room sees, the follower
void WearCostume(Outfit& look, ArmorItem::ItemType type, const std::string& name,
                 int equipmentId);  // over what it has on
