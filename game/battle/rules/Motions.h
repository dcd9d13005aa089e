// How long motions take. Rules depend on it: when a combo ends, how long a monster lies on the ground. Motions that are
// read from figure files keep their own lengths; those that the game makes itself are stretched to these.
#pragma once
#include <string_view>

namespace Motions {

float Duration(std::string_view motion);  // in seconds; 0 where nothing depends on it

}  // namespace Motions
