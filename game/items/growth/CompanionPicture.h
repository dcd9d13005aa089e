// A companion's figure that fills the picture around it, whatever its size: a fox as well as a giant.
#pragma once
#include "game/core/Game.h"

// Shows the figure in `spawner`, where its feet stand, as `CompanionFigure::Show` does. `heightShare` is the share of
// the room above the feet that it may fill.
void ShowInPicture(Node& spawner, const std::string& petName, const char* templateSuffix = "Inventory",
                   float heightShare = .8f);
