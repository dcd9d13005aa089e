// Made-up things and an opponent for the later lessons. The server knows nothing of them.
#pragma once
#include "game/items/Thing.h"

struct SampleArena {
    static inline bool isActive = false;  // whether the arena's next opponent and result are made up
};

struct Samples {                   // they lie in the bags in place of the character's own things
    static void RemoveFromBags();  // loads the character's own things again, in place of the samples
};
struct SampleReforgingItems {  // a sword to reforge and transcend, and the materials for it
    static constexpr const char *name = "Crimson Sword", *dew = "Moon Dew", *stone = "sage stone";
    static constexpr int dewCount = 100;
    static void PutIntoBags();
    static Thing Sword();
    static bool IsReforged();
    static bool IsTranscended();
};
struct SampleFragment {  // a fragment to put into an accessory puzzle
    static constexpr const char* name = "Zuvev Fragment";
    static void PutIntoBags();
    static Thing Here();
};
struct SampleFollowers {
    static constexpr const char *common = "Tin Snail", *better = "Little Moon";
    static void PutIntoBags();  // puts two common followers into the bags
    static void Combine();
    static Thing First();
};
