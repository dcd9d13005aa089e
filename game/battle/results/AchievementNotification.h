// Tells the server how far a new player is in the tutorial: 1 after the first fight is won, 2 at the tutorial's end.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct AchievementNotification {
    // Repeats the request until the server answers. Returns what the fight has brought.
    static TaskOf<JSONNode> DoneFirstFight();
    static Task DoneTutorial(std::string things);  // `things` are given to the player; see the .cpp file
};
