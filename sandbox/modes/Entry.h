// A fight that was paid for, or begun, brings one result. Everybody has one at a time: who begins another has given up
// the one before, unless his party's leader began it: what he has won there may still be on the way. A refusal undoes
// `End`, as it does everything else.
#pragma once
#include <string>

#include "sandbox/GameServer.h"
#include "sandbox/flow/Players.h"

namespace sandbox::Entry {

// Where the price is taken; without one, where the opponents are told. `what`: its day, floor, number...
void Begin(Store& store, const Character& who, const std::string& mode, int number = 0, bool asParty = false);
double End(Store& store, const Character& who, const std::string& mode, int number = 0);  // seconds; 0: no such start
bool Wins(Store& store, const Character& who, const std::string& mode, int what);         // once each, before it ends

inline void Begin(ScriptCall& call, const Character& who, const std::string& mode, int number = 0,
                  bool asParty = false) {
    Begin(call.store, who, mode, number, asParty);
}
inline double End(ScriptCall& call, const Character& who, const std::string& mode, int number = 0) {
    return End(call.store, who, mode, number);
}

}  // namespace sandbox::Entry
