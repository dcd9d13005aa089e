// Tells the server how far a new player is in the tutorial: 1 after the first fight is won, 2 at the tutorial's end.
// The server answers with the gifts.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct AchievementNotification {
    // Repeats the request until the server answers. Returns a node whose `IsMissing()` is true if the server refuses.
    static TaskOf<JSONNode> DoneTutorial(int tutorial);
};
