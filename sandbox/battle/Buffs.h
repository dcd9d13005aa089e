// The buffs that characters have bought or used. Their time goes by only in play.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct TimedBuff {
    int id = 0;  // of the game's table
    double seconds = 0;
};
struct Buffs {  // by the character's number
    std::vector<TimedBuff> all;
    std::int64_t countedAt = 0;

    // On top of what still runs; returns all that is left now.
    static double Give(Store& store, const Character& character, int id, double seconds);
    static bool Runs(Store& store, const Character& character, int id);
    static double Effect(int id, int type);                                   // of one kind, mostly percent
    static double Value(Store& store, const Character& character, int type);  // of all that run
    static TimedBuff SharedBuff(Store& store);                                // everybody's; 0: none now
    static inline bool sharedBuffsEnabled = false;                            // in the world that is played in
};

}  // namespace sandbox
