// Who starts a stage together. The event server, which runs the parties, fills this in; until then everybody is alone.
#pragma once
#include <functional>

#include "sandbox/flow/Players.h"
#include "sandbox/items/Parcel.h"

namespace sandbox {

struct PartyStart {
    static inline std::function<std::vector<std::string>(ScriptCall& call, const Character& leader)> members;
    static inline std::function<void(ScriptCall& call, const Character& player)> onMemberLoading;  // its monsters
};

// What a member has paid by the leader's hand. It becomes his start only once he is there: who never comes gets it
// back, and has won nothing. The leader is on his way as he pays.
struct PartyFee {
    Parcel paid;
    std::string mode;  // "": a stage; else as `Entry` knows it
    int what = -1;     // that stage, or the entry's `what`; -1: stored when a start still began as it was paid for
    static void Keep(Store& store, const Character& member,
                     PartyFee fee);  // what was kept before led nowhere: he gets it
    static void Begin(Store& store, const Character& of);
    static void Return(Store& store, const Character& to);  // by letter
};

}  // namespace sandbox
