// Entries to the castle gate. Games pay for them by the same script that takes the stamina for a stage.
#pragma once

namespace sandbox {

struct ScriptCall;
void PayGateEntry(ScriptCall& call);

}  // namespace sandbox
