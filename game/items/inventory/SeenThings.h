// What has come into the bags since the player last looked.
#pragma once
#include "game/items/Thing.h"

struct SeenThings {
    // Call it when the bag of this kind was loaded. What the bag holds the first time is not new.
    static void OnBagLoaded(int kind);
    static bool IsNew(const Thing& thing);
    static void MarkAllSeen(int kind);
};
