// How a character looks in the things that it wears.
#pragma once
#include "game/core/figure/Outfit.h"
#include "game/core/records/ItemRecords.h"

Outfit WornOutfit(bool ofOtherPlayer);  // the own character's, or that of the player who is looked at
void UpdateCharacterLook();             // redraws the own character, tells the room and changes the follower
// puts a costume over the other clothes
void WearCostume(Outfit& look, ArmorItem::ItemType type, const std::string& name, int equipmentId);
