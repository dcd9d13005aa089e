// The way into the fight against Spirit Reaver.
#pragma once
#include "game/core/Game.h"

namespace SingleBoss {
void Go(const std::string& members);  // `members`: the players' names, "Ann+Ben"; this is also the name of their room
Task Prepare();                       // while the fight loads: chooses how strong its monsters are
List<std::string> Members();          // the names of all who fight, first the team's leader

std::string OwnEntry();  // how the server knows this player in the queue, and in the report of the fight's end
// Reads the server's answer "0@Spirit Reaver+<attack>+<armour>", which says how strong players should be. Returns both
// numbers, or nothing if it says something else.
List<std::string> ReadRecommended(const std::string& answer);
}  // namespace SingleBoss
