// Helpers for the copies of other players' characters, companions and monsters: their place on the ground's tiles,
// their motions and sounds, and the text of a rank.
#pragma once
#include "game/core/Game.h"

namespace RemoteCopies {

bool SceneHasTiles();  // true in stages, and on the guild war's field
// Returns the name of the tile that carries the object, "" for none. Games send each other this name, as tiles lie
// elsewhere in each game.
std::string TileNameOf(const Node& root);

struct TilePosition {
    std::string tile;
    Vec3 at;  // relative to the tile; in the world if `tile` is ""
};
TilePosition TilePositionOf(const Node& root);  // on the nearest tile

struct HowToPlay {
    float speed = 1;
    bool loop = false;
    bool restartIfOver = false;  // a motion that has ended is played again
};
// Plays the motion, unless the figure plays it already.
void Play(SkeletonAnimation& figure, const std::string& motion, const HowToPlay& how = {});

// Attaches the object to the tile of that name, or to the first one if it is "".
void PutOnTile(Ref<Node> root, const std::string& tile);

// A character is grey while its owner's line is interrupted: so the others see why it stands still.
void ShowIfConnected(SkeletonAnimation& character, bool isConnected);

bool IsOnScreen(const Node& body);  // sounds of figures outside the screen are not played

std::string RankText(int rank);  // such as "No. 3", in the player's language

}  // namespace RemoteCopies
