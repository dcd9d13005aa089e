// What a panel says while it waits for other players.
#pragma once
#include <string>

// Returns `usual`, or "Connecting..." in its place while the player's own line is interrupted, or was until a moment
// ago: then it isn't the others who let him wait. "" stays "".
std::string LineWords(std::string usual);
