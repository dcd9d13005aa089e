// The way from a stage back to the village: sets the hub as the loading scene's destination.
#pragma once
#include "game/core/Game.h"

struct ReturnToLobbyHandler {
    static void Run();
};
