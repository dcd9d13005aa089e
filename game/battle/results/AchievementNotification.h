// Tells the server how far a newcomer is: 1 once the first fight is won, 2 with the last reward. It gives what is due.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct AchievementNotification {
    static TaskOf<JSONNode> DoneTutorial(int tutorial);  // until it has answered; a refusal is no success
};
