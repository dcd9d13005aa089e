// Reports an error of this game to the server's log. It is sent once, whether it arrives or not.
#pragma once
#include "game/core/Game.h"

struct testServerLog {
    static void ErrorPueh(std::string text);
};
