// The timing of each of the player's ten skills.
#pragma once
#include <string_view>

struct SkillMove {
    std::string_view name;
    // seconds until a blow or another skill may interrupt it; its effect then no longer follows the character
    float free;
    float rest;                // seconds after that until the character stands again, if it is on the ground
    float monsterStopSeconds;  // seconds for which monsters stand still
    bool showsCutIn = false;
    // carries the character forward between these seconds; `dashSpeed`: units a second
    float dashStartSeconds = 0, dashEndSeconds = 0, dashSpeed = 0;
    // pulls it to the nearest monster between these seconds
    float dashToEnemyStartSeconds = 0, dashToEnemyEndSeconds = 0;
    float slowMotionStartSeconds = 0;  // seconds until time is slowed for a moment; 0: never
    bool worksInAir = false;

    static const SkillMove* Find(std::string_view name);  // null for any other name
};
