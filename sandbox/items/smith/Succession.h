// Succession: a thing takes over the upgrades of another one, which is used up. There is one request for all kinds of
// things; each kind adds its own script:
//
//   SUCCESSION(accessoryType) { Deal deal(call); ... }
#pragma once
#include <map>

#include "sandbox/GameServer.h"

namespace sandbox {

struct SuccessionScripts {
    static std::map<int, void (*)(ScriptCall&)>& All() {  // by the request's "inventoryType"
        static std::map<int, void (*)(ScriptCall&)> all;
        return all;
    }
};

#define SUCCESSION(type) SANDBOX_SUCCESSION(type, __COUNTER__)
#define SANDBOX_SUCCESSION(type, id) SANDBOX_SUCCESSION2(type, id)
#define SANDBOX_SUCCESSION2(type, id)                                                                        \
    static void Succeed##id(::sandbox::ScriptCall& call);                                                    \
    static const bool succeeds##id = ::sandbox::SuccessionScripts::All().insert({type, Succeed##id}).second; \
    static void Succeed##id([[maybe_unused]] ::sandbox::ScriptCall& call)

}  // namespace sandbox
