// The way into the fight against Spirit Reaver.
#pragma once
#include "game/core/state/Party.h"
#include "game/core/state/Stats.h"

namespace SingleBoss {
// `members`: the players' names, first the team's leader: "Ann+Ben". This is also the name of their room.
void Go(const std::string& members, int levelOfLeader = GameInformation::PlayerLevel);
Task Prepare();  // while the fight loads: chooses how strong its monsters are

List<std::string> Members(const std::string& room = GameInformation::currentBossRoom);
bool IsAloneIn(const std::string& room);  // whether this player is the only one

std::string OwnEntry();  // how the server knows this player in the queue, and in the report of the fight's end
// Reads the server's answer "0@Spirit Reaver+<attack>+<armour>", which says how strong players should be. Returns both
// numbers, or nothing if it says something else.
List<std::string> ReadRecommended(const std::string& answer);
}  // namespace SingleBoss
