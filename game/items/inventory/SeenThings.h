// What has come into the bags since the player last looked.
#pragma once
#include "game/items/Thing.h"

struct SeenThings {
    static void Begin(int kind);  // its bag came; for the first time: nothing in it is new
    static bool IsNew(const Thing& thing);
    static void All(int kind);  // the player has looked
};
