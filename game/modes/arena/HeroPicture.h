// Two heroes face each other, before a duel or after a match. `HeroPicture` in arena.ui is the picture around each.
#pragma once
#include "game/core/figure/Outfit.h"

// Give opponents `Outfit::Basic` if neither the village nor a fight has shown what they wear: the server doesn't tell
// it.
void ShowHero(Node& around, Outfit outfit);
