// What copies of other players' objects have in common: they stand on a tile of the ground, play what they are told,
// and bear their rank.
#pragma once
#include "game/core/Game.h"

namespace RemoteCopies {

bool SceneHasTiles();                      // in stages, and on the guild war's field
std::string TileNameOf(const Node& root);  // tiles lie elsewhere in each game, so their names travel

struct TilePosition {
    std::string tile;
    Vec3 at;  // on it
};
TilePosition TilePositionOf(const Node& root);  // of what is no child of a tile: the nearest one

// Goes on with what it plays already. `again`: a blow that is over is struck once more.
void Play(SkeletonAnimation& figure, const std::string& motion, float speed, bool loop, bool restartIfOver);

bool IsOnScreen(const Node& body);  // by the camera: whom one does not see one does not hear

std::string RankText(int rank);  // the place among the strongest

}  // namespace RemoteCopies
