// The castle gate's price, which games pay like a stage's.
#pragma once

namespace sandbox {

struct ScriptCall;
void EnterGate(ScriptCall& call);

}  // namespace sandbox
