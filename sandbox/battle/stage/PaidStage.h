#pragma once

namespace sandbox {

struct ScriptCall;

struct PaidStage {  // stored by the character's number: the stage that it has paid for and may win once
    int stage = -1;
    // the stage that was paid for before this one: its drops may still be requested if the party's leader began the
    // next one early
    int before = -1;
};
struct WonStage {  // a stage whose drops the character has, while its game has not reported the clear yet
    int stage = -1;
    int before = -1;  // an earlier won stage whose clear is not reported yet, either
};

// Clears a stage whose drops the character already has but whose clear its game never reported, for example because the
// game was closed in between. This gives no stars, and only the lowest rank.
void FinishInterruptedStageClear(ScriptCall& call);

}  // namespace sandbox
