// What later lessons show is made up: nothing of it comes from the server, or reaches it.
#pragma once
#include "game/items/Thing.h"

struct SampleArena {
    static inline bool isActive = false;  // the arena's next opponent, and its result
};

struct Samples {                   // in place of the character's own things
    static void RemoveFromBags();  // these come anew
};
struct SampleReforging {  // a sword for the higher works, and what these use up
    static constexpr const char *name = "Crimson Sword", *dew = "Moon Dew", *stone = "sage stone";
    static constexpr int dewCount = 100;
    static void PutIntoBags();
    static Thing Sword();
    static bool IsReforged();
    static bool IsTranscended();
};
struct SampleFragment {  // for a puzzle
    static constexpr const char* name = "Zuvev Fragment";
    static void PutIntoBags();
    static Thing Here();
};
struct SampleFollowers {
    static constexpr const char *common = "Tin Snail", *better = "Little Moon";
    static void PutIntoBags();  // two common ones
    static void Combine();
    static Thing First();
};
