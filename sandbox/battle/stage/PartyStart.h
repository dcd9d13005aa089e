// Who starts a stage together. The event server, which runs the parties, fills this in; until then everybody is alone.
#pragma once
#include <functional>

#include "sandbox/flow/Players.h"
#include "sandbox/items/Parcel.h"

namespace sandbox {

struct PartyStart {
    static inline std::function<std::vector<std::string>(ScriptCall& call, const Character& leader)> members;
    static inline std::function<void(ScriptCall& call, const Character& player)> loads;  // its monsters
};

// What a member has paid by the leader's hand. Until he is there the party keeps it: who never comes gets it back.
struct PartyFee {
    Parcel paid;
    static void Keep(Store& store, const Character& of, Amount paid);
    static Parcel Take(Store& store, const Character& of);
};

}  // namespace sandbox
