// A script that does what another one does, under other names.
#pragma once
#include "sandbox/GameServer.h"

namespace sandbox {

// Runs the other one as a part of this one, for the same player; what it refuses is refused. Its answer is not needed
// mostly: look into the store.
Json CallScript(ScriptCall& call, const std::string& script, std::vector<std::pair<std::string, std::string>> fields);

}  // namespace sandbox
