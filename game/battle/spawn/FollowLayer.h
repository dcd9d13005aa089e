// Attaches characters and monsters to a tile of the ground, at one of its three heights.
#pragma once
#include "game/core/Game.h"

namespace FollowLayerManager {

// Takes the tile that is named `layerName`. If the player is alone in the stage, or `layerName` is empty, it takes the
// tile with the index `pos`. The object's name tells the height: it begins with "Gd", "Md" or "Ar".
void Run(Ref<Node> obj, int pos, std::string_view layerName);
// Does the same, and moves the monster to where the mode lets monsters appear.
void PlaceMonster(Ref<Node> obj, int pos, std::string_view layerName, int posToPlayer);
void SetPlayerLayer(Ref<Node> obj, int pos);
Vec3 SpawnPosition(int pos, int posToPlayer);  // where `PlaceMonster` puts a monster that walks

}  // namespace FollowLayerManager
