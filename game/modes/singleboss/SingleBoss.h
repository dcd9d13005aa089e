// The way into the fight against Spirit Reaver.
#pragma once
#include "game/core/Game.h"

namespace SingleBoss {
void Go(const std::string& members);  // `members`: the players' names, "Ann+Ben"; this is also the name of their room
Task Prepare();                       // while the fight loads: gets its monsters from the server
}  // namespace SingleBoss
