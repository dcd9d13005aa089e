#pragma once

namespace sandbox {

struct ScriptCall;

struct PaidStage {  // stored by the character's number: the stage that it has paid for and may win once
    int stage = -1;
    // the stage before, whose report may be late if the party's leader began the next one
    int before = -1;
};
struct WonStage {  // a stage whose drops the character has, while its game has not reported the clear yet
    int stage = -1;
    int before = -1;  // an earlier one that is not reported yet, either
};

// If a game ended between the drops and the report of the clear, the character has won all the same, but without stars
// and with the lowest rank.
void FinishInterruptedStageClear(ScriptCall& call);

}  // namespace sandbox
