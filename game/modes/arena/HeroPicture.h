// Two heroes face each other, before a duel or after a match. `HeroPicture` in arena.ui is the picture around each.
#pragma once
#include "game/core/figure/Outfit.h"

// Give opponents `Outfit::Basic`: the server doesn't tell what they wear.
void ShowHero(Node& around, Outfit outfit);
