// How a character looks in the things that it wears.
#pragma once
#include "game/core/figure/Outfit.h"
#include "game/core/records/ItemRecords.h"

// The look of the player's own character, or of the other player whose details are shown.
Outfit WornOutfit(bool ofOtherPlayer);
// Redraws the player's character, tells the other players in the room, and changes the follower.
void UpdateCharacterLook();
// Puts a costume over the clothes in `look`. An empty name changes nothing.
void WearCostume(Outfit& look, ArmorItem::ItemType type, const std::string& name, int equipmentId);
