// Those for whom somebody pays a way into a dungeon: a party, or its only player. All pay, or nobody does.
#pragma once
#include "sandbox/flow/Counters.h"
#include "sandbox/items/Belongings.h"

namespace sandbox {

struct Guest {
    std::string key;  // in the store
    Character character;
    Belongings own;
    Counters counters;

    int OwnedCount(int kind) const { return own.OwnedCount(kind); }
    void Save(Store& store) const;

    // Whoever asks, first; the party's others if it is asked for them, too. Refuses who does not lead it.
    static std::vector<Guest> Of(ScriptCall& call, bool wholeParty);
};

}  // namespace sandbox
