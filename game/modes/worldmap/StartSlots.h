// Who and what goes along, on a start panel.
#pragma once
#include "game/core/Game.h"

namespace StartSlots {                          // each place has a cell, and companions a button for where they stand
void ShowCompanions(Node& companionContainer);  // a tap opens the list of those that one has
void ShowPotions(Node& potionContainer);
}  // namespace StartSlots
