// The fight against Spirit Reaver: from the village into it, and what waits there.
#pragma once
#include "game/core/Game.h"

namespace SingleBoss {
void Go(const std::string& members);  // "Ann+Ben", who gives the room its name
Task Prepare();                       // on the way: monsters, room
}  // namespace SingleBoss
