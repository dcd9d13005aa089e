// How long figures take for what they do. Rules are timed by it: when a chain of blows ends, how long somebody lies on
// the ground. Figures from files bring their own lengths; the made ones are stretched to these.
#pragma once
#include <string_view>

namespace Motions {

float Duration(std::string_view motion);  // in seconds; 0 where nothing depends on it

}  // namespace Motions
