// Characters whom another player's game leads in the arena.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

int ArenaPoints(Store& store, const Character& asker, const Character& other);  // in the mode last drawn
void TellOpponent(ScriptCall& call, const Character& asker, const Character& other);

}  // namespace sandbox
