// How a party starts a fight together. The event server runs the parties and sets these functions; without them
// everybody plays alone.
#pragma once
#include <functional>

#include "sandbox/flow/Players.h"
#include "sandbox/items/Parcel.h"

namespace sandbox {

struct PartyStart {
    static inline std::function<std::vector<std::string>(ScriptCall& call, const Character& leader)> members;
    // called when a player's game loads the monsters of a fight
    static inline std::function<void(ScriptCall& call, const Character& player)> onMemberLoadingFight;
};

// What a member paid when the party's leader started a fight for all. When the member's game loads the fight, this
// becomes his own start; if he never comes, he gets it back. The leader's own start begins as he pays.
struct PartyFee {
    Parcel paid;
    std::string mode;  // "": a stage; otherwise the mode of the `Entry`
    int what = -1;     // the stage, or the number of the `Entry`; -1: from an old save, and of no use
    // first gives back an older fee that led to no start
    static void Keep(Store& store, const Character& member, PartyFee fee);
    static void Begin(Store& store, const Character& of);
    static void Return(Store& store, const Character& to);  // by letter
};

}  // namespace sandbox
