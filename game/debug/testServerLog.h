// Tells the server's makers what went wrong here: posted once, whether it arrives or not.
#pragma once
#include "game/core/Game.h"

struct testServerLog {
    static void ErrorPueh(std::string text);
};
