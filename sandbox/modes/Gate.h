// The castle gate's price, which games pay like a stage's.
#pragma once

namespace sandbox {

struct ScriptCall;
void PayGateEntry(ScriptCall& call);

}  // namespace sandbox
