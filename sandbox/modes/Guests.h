// The characters that enter a dungeon together: a party, or a single player. Either all pay, or nobody.
#pragma once
#include "sandbox/flow/Counters.h"
#include "sandbox/items/Belongings.h"

namespace sandbox {

struct Guest {
    std::string key;  // the character's key in the store
    Character character;
    Belongings own;
    Counters counters;

    int OwnedCount(int kind) const { return own.OwnedCount(kind); }
    void Save(Store& store) const;

    // The player who sends the request comes first; with `wholeParty`, the other members of his party follow. Refuses
    // `wholeParty` to anybody but the party's leader.
    static std::vector<Guest> Of(ScriptCall& call, bool wholeParty);
};

}  // namespace sandbox
