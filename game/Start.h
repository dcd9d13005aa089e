// What every program around the game does first: the windowed game, its tests, the picture tool.
#pragma once
#include <string>

namespace GameStart {

// Reads the templates, lets the loop draw and take touches, and connects scenes to their templates.
void Prepare();
// Reads the servers' addresses from the file that the local servers write.
void UseServers(const std::string& addressFile);
// Sets the servers' addresses, such as "127.0.0.1:8080".
void UseServers(const std::string& webAddress, const std::string& roomAddress);

}  // namespace GameStart
