// Each fight that was paid for or begun brings one result. A character has one fight at a time: beginning another gives
// up the one before. There is one exception: if the party's leader has begun the next fight, the result of the last one
// still counts, because the member's report may be on its way. If a script refuses, its `End` is undone like everything
// else.
#pragma once
#include <string>

#include "sandbox/GameServer.h"
#include "sandbox/flow/Players.h"

namespace sandbox::Entry {

// Begins a fight. Call it where the price is taken, or, for a fight without a price, where the game gets the opponents.
// `number` says which fight of the mode it is (day, floor...), and `End` must name the same one. `since` is the time in
// milliseconds from which the fight counts; 0: now.
void Begin(Store& store, const Character& who, const std::string& mode, int number = 0, bool asParty = false,
           std::int64_t since = 0);
// Ends the fight. Returns how many seconds it took, or 0 if it was not begun.
double End(Store& store, const Character& who, const std::string& mode, int number = 0);
// Notes that a begun fight was won. Returns true only once for each fight, and only before its `End`.
bool MarkFightWon(Store& store, const Character& who, const std::string& mode, int what);

inline void Begin(ScriptCall& call, const Character& who, const std::string& mode, int number = 0,
                  bool asParty = false) {
    Begin(call.store, who, mode, number, asParty);
}
inline double End(ScriptCall& call, const Character& who, const std::string& mode, int number = 0) {
    return End(call.store, who, mode, number);
}

}  // namespace sandbox::Entry
