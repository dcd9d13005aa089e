// The version of each bundle that the server wants players to have, by the server's name for the bundle.
#pragma once
#include "game/core/Game.h"

class bundle_Information {
public:
    int operator[](std::string_view field) const;  // 0 before the server has answered, and for bundles that it left out
    void Read(const JSONNode& answer);             // replaces all

private:
    Dict<std::string, int> versions;
};
