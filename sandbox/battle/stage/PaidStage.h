#pragma once

namespace sandbox {

struct ScriptCall;

struct PaidStage {  // by the character's number: what it may clear, once
    int stage = -1;
    int before = -1;  // won perhaps, but not reported yet as the party's leader began the next
};
struct WonStage {  // whose drops are in the bags: it waits for the report of the clear, whatever begins meanwhile
    int stage = -1;
    int before = -1;  // won earlier: that report hangs, too
};

// A game that ended between drops and clear: the stage is won all the same, though without stars and at the last rank.
void FinishInterruptedClear(ScriptCall& call);

}  // namespace sandbox
