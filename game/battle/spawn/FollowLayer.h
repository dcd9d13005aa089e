// Which tile of the rolling ground somebody stands on, and on which of its three heights.
#pragma once
#include "game/core/Game.h"

namespace FollowLayerManager {

// By the tile's name if there is one, else by its place in the row. "Gd", "Md" and "Ar" before the object's own name
// tell the height. Spawned ones are also put where the way to fight has them appear.
void Run(Ref<Node> obj, int pos, std::string_view layerName, bool IsSpawn = false, bool IsIndicator = false,
         int posToPlayer = 0);
void SetPlayerLayer(Ref<Node> obj, int pos);

}  // namespace FollowLayerManager
