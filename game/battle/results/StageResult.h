// What a won stage is worth, as of the moment in which its last monster counted: this is reported and this is shown,
// whatever the player does, drinks or learns until then.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

class ForestGenerator;

struct StageResult {
    int stage = 0;  // from 0
    double health = 0, maxHealth = 0;
    int seconds = 0, stars = 0;
    std::string rank = "D";
    int gold = 0;  // for the rank, and what was picked up; the drops bring more
    int level = 0;
    std::int64_t experience = 0;  // within the level, before the reward

    TaskHandle asking;  // for the reward
    JSONNode drops;     // as the server tells them; missing if it has refused

    static StageResult& Now();  // of the last one
    static void Keep();
};
