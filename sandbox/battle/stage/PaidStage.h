#pragma once

namespace sandbox {

struct ScriptCall;

struct PaidStage {  // by the character's number: what it may clear, once
    int stage = -1;
    bool looted = false;  // and now waits for the report of the clear
};

// A game that ended between drops and clear: the stage is won all the same, though without stars and at the last rank.
void FinishClear(ScriptCall& call);

}  // namespace sandbox
