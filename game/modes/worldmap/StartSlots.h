// The companions and potions on a start panel.
#pragma once
#include "game/core/Game.h"

namespace StartSlots {  // each slot has a cell; a companion's also has a button for its position
void ShowCompanions(Node& companionContainer);  // a tap on a cell opens the list of companions
void ShowPotions(Node& potionContainer);
}  // namespace StartSlots
