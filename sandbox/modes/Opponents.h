// Other players' characters as opponents in the arena. The game of `asker`, who fights against them, controls them.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

// Returns the points of `other` in the arena mode that `asker` has chosen last.
int ArenaPoints(Store& store, const Character& asker, const Character& other);
// Returns the arena mode that `asker` has chosen last. 0: alone; 1: with companions; 2: three against three.
std::size_t ChosenArenaMode(Store& store, const Character& asker);
void AnswerWithOpponent(ScriptCall& call, const Character& asker, const Character& other);
// Answers with the stats of `asker` himself, who has more health in fights against players.
void AnswerWithOwnHealth(ScriptCall& call, const Character& asker);

}  // namespace sandbox
