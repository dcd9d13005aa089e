// Lets a script do its work by calling another script.
#pragma once
#include "sandbox/GameServer.h"

namespace sandbox {

// Runs `script` as a part of this call, for the same player, with these form fields. Returns the script's answer. If
// the script refuses, this call is refused, too.
Json CallScript(ScriptCall& call, const std::string& script, std::vector<std::pair<std::string, std::string>> fields);

}  // namespace sandbox
