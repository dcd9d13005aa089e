// The buffs that characters have bought or used. Their time passes only while the character is played.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct TimedBuff {
    int id = 0;  // the buff's id in the table of buffs
    double seconds = 0;
};
struct Buffs {  // stored by the character's number
    std::vector<TimedBuff> all;
    std::int64_t countedAt = 0;

    // Lets the buff run for so many more seconds. Returns how many seconds it still has in all.
    static double Give(Store& store, const Character& character, int id, double seconds);
    static bool Runs(Store& store, const Character& character, int id);
    static double Effect(int id, int type);  // what the buff adds to this type of stat, mostly in percent
    // Returns what all buffs that the character has now add to this type of stat.
    static double Value(Store& store, const Character& character, int type);
    // the buff that all players have now; its id is 0 if there is none
    static TimedBuff ActiveSharedBuff(Store& store);
    static inline bool sharedBuffsEnabled = false;  // true only in the server program, not in tests
};

}  // namespace sandbox
