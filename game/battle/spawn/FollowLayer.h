// Attaches characters and monsters to a tile of the ground, at one of its three heights.
#pragma once
#include "game/core/Game.h"

namespace FollowLayerManager {

// The tile is the one named `layerName`; for a player alone, or without a name, the one at index `pos`. The object's
// name begins with "Gd", "Md" or "Ar" for the height. `IsSpawn`: also moves it to where the mode lets monsters appear.
void Run(Ref<Node> obj, int pos, std::string_view layerName, bool IsSpawn = false, bool IsIndicator = false,
         int posToPlayer = 0);
void SetPlayerLayer(Ref<Node> obj, int pos);

}  // namespace FollowLayerManager
