// How what is worn looks.
#pragma once
#include "game/core/figure/Outfit.h"

Outfit WornOutfit(bool other);  // the own character's, or that of the player who is looked at
void DressCharacter();          // the own one did change: its figure, what the room sees, the follower
