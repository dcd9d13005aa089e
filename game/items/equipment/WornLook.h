// How a character looks in the things that it wears.
#pragma once
#include "game/core/figure/Outfit.h"
#include "game/core/records/ItemRecords.h"

Outfit WornOutfit(bool ofOtherPlayer);  // the own character's, or that of the player who is looked at
void UpdateCharacterLook();             // redraws the own character, tells the room and changes the follower
// Puts a costume over the clothes in `look`. An empty name changes nothing.
void WearCostume(Outfit& look, ArmorItem::ItemType type, const std::string& name, int equipmentId);
