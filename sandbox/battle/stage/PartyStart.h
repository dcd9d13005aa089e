// How a party starts a fight together. The event server runs the parties and sets these functions; without them
// everybody plays alone.
#pragma once
#include <functional>

#include "sandbox/flow/Players.h"
#include "sandbox/items/Parcel.h"

namespace sandbox {

struct PartyStart {
    // Returns the names of the party's members, the leader first.
    static inline std::function<std::vector<std::string>(ScriptCall& call, const Character& leader)> members;
    // called when a player's game loads the monsters of a fight
    static inline std::function<void(ScriptCall& call, const Character& player)> onMemberLoadingFight;
};

// What a member paid when the party's leader started a fight for all. When the member's game loads the fight, the fee
// counts as his own payment for it; if he never comes, he gets it back. The leader himself has paid in the usual way.
struct PartyFee {
    Parcel paid;
    std::string mode;         // "": a stage; otherwise the mode of the `Entry`
    int what = -1;            // the stage, or the number of the `Entry`; -1: from an old save, and of no use
    std::int64_t paidAt = 0;  // in milliseconds since 1970; 0: from an old save
    // Stores what the member has paid. An older fee that led to no fight is given back first.
    static void Keep(Store& store, const Character& member, PartyFee fee);
    // Makes the stored fee the member's own payment for the fight that his game is loading.
    static void CountAsOwnPayment(Store& store, const Character& member);
    static void Return(Store& store, const Character& to);  // gives the fee back by letter, if there is one
};

}  // namespace sandbox
