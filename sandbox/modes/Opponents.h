// Characters whom another player's game leads in the arena.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

// In the mode that the asker has come for.
int ArenaPoints(Store& store, const Character& asker, const Character& other);
std::size_t ChosenArenaMode(Store& store, const Character& asker);
void AnswerOpponent(ScriptCall& call, const Character& asker, const Character& other);
void AnswerOwnHealth(ScriptCall& call, const Character& asker);  // against players

}  // namespace sandbox
