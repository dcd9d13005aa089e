// Sends an error of this game to the server's log. A report that does not arrive is not sent again.
#pragma once
#include "game/core/Game.h"

struct testServerLog {
    static void ErrorPueh(std::string text);
};
