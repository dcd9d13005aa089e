// What later lessons show is made up: nothing of it comes from the server, or reaches it.
#pragma once
#include "game/items/Thing.h"

struct SampleArena {
    static inline bool isMet = false;  // the arena's next opponent, and its result
};

struct SampleTier {  // a sword for the higher works, and what these use up, in place of the character's own things
    static void PutIntoBags();
    static void TakeFromBags();  // which come anew
    static Thing Sword();
    static bool IsReforged();
    static bool HasRisen();
};
