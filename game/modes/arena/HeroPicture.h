// Two heroes face each other, before a duel or after a match. `HeroPicture` in arena.ui is the picture around each.
#pragma once
#include "game/core/figure/Outfit.h"

// The server doesn't tell what opponents wear: use what the fight has shown, or `Outfit::OfOpponent`.
void ShowHero(Node& around, Outfit outfit);
