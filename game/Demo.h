// Plays the game's first minutes by itself, with taps on what is really drawn, and keeps pictures of them.
#pragma once
#include <string>

namespace Demo {

bool Play(const std::string& pictureFolder);  // returns false and logs an error if it could not go on

}  // namespace Demo
