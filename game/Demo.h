// Plays the game's first minutes by itself, with taps on what is really drawn, and keeps pictures of them.
#pragma once
#include <string>

namespace Demo {

bool Play(const std::string& pictureFolder);  // false, with an error line, where it could not go on

}  // namespace Demo
