// What a won stage is worth, kept at the moment when its last monster dies. These values are reported and shown,
// whatever the player does in between.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

class ForestGenerator;

struct StageResult {
    int stage = 0;  // the stage's number, from 0
    double health = 0, maxHealth = 0;
    int seconds = 0, stars = 0;
    std::string rank = "D";
    int gold = 0;  // gold for the rank, and gold picked up in the stage; the drops can bring more
    int level = 0;
    std::int64_t experience = 0;  // within the level, before the reward
    int partySize = 0;            // index of the party's bonus in `PartyBonusExperience`

    TaskHandle asking;  // the request for the reward
    JSONNode drops;     // the server's answer; missing if it has refused

    static StageResult& Now();  // the result of the last won stage
    // calculates the result of the stage that was just won
    static void Keep();
};
