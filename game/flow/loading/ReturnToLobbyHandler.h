// The way from a stage back to the village: sets the hub as the loading scene's destination.
#pragma once
#include "game/core/Game.h"

struct ReturnToLobbyHandler {
    static void Run();
    static inline std::vector<std::function<void()>> onTutorial;  // a running guide takes its highlight off the hub
};
