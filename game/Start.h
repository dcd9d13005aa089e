// What every program around the game does first: the windowed game, its tests, the picture tool.
#pragma once
#include <string>

namespace GameStart {

// Reads the templates, lets the loop draw and take touches, and connects scenes to their templates.
void Prepare();
// Where the servers are: the file that the local ones write, or their addresses.
void UseServers(const std::string& addressFile);
void UseServers(const std::string& webAddress, const std::string& roomAddress);

}  // namespace GameStart
