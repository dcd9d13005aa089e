// Who starts a stage together. The event server, which runs the parties, fills this in; until then everybody is alone.
#pragma once
#include <functional>

#include "sandbox/flow/Players.h"

namespace sandbox {

struct PartyStart {
    static inline std::function<std::vector<std::string>(ScriptCall& call, const Character& leader)> members;
    static inline std::function<void(ScriptCall& call, const Character& player)> loads;  // a mission's monsters
};

}  // namespace sandbox
