// Whose game decides what happens on the field, and what all games in the room see. The same calls serve who plays
// alone: then nothing is sent.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

namespace Here {

inline std::string room;  // that is played in, set before the scene loads; none alone

bool Alone();
bool Waiting();                    // for the room: the stage stands still
bool Leads();                      // thinks for the monsters: alone, or the room's master
bool Owns(const Component& body);  // by the view on its root: a search, so steps ask `Leads` or `Told::Mine`

// Runs a listed operation of the object on its other copies, or on all.
void Tell(const Component& body, const std::string& call, Values arguments = {}, RoomTarget to = RoomTarget::Others);

// In all games. What it starts with, its place too, stands in its view's `data`. Monsters are the room's: only who
// leads makes them, and they outlive him.
Ref<Node> Make(const std::string& name, Values data = {}, bool ofRoom = false);
void Remove(Ref<Node> root);  // from all games

}  // namespace Here
