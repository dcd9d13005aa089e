// Lets a script do its work by calling another script.
#pragma once
#include "sandbox/GameServer.h"

namespace sandbox {

// Runs that script as a part of this call, for the same player; if it refuses, this call is refused, too. Returns its
// answer.
Json CallScript(ScriptCall& call, const std::string& script, std::vector<std::pair<std::string, std::string>> fields);

}  // namespace sandbox
