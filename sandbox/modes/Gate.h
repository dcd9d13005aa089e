// Entries to the castle gate. Games pay for them by the script that takes a stage's stamina.
#pragma once

namespace sandbox {

struct ScriptCall;
void PayGateEntry(ScriptCall& call);

}  // namespace sandbox
