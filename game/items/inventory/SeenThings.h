// What has come into the bags since the player last looked.
#pragma once
#include "game/items/Thing.h"

struct SeenThings {
    static void Begin(int kind);  // the bag of this kind was loaded; what it holds the first time is not new
    static bool IsNew(const Thing& thing);
    static void All(int kind);  // the player has seen the whole bag
};
