// How each of the player's ten skills goes: a row each.
#pragma once
#include <string_view>

struct SkillMove {
    std::string_view name;
    float free;                // seconds until a blow or another skill may cut in, and the effect stays behind
    float rest;                // and then, on the ground: until the character stands again
    float monsterReleaseTime;  // seconds until the monsters that stood still for it go on
    bool showsCutIn = false;
    float dashStart = 0, dashEnd = 0, dashSpeed = 0;  // it bears the character forward meanwhile; units a second
    float dashToEnemyStart = 0, dashToEnemyEnd = 0;   // draws it after the nearest monster
    float slowMotionAt = 0;                           // for a moment time stands almost still
    bool worksInAir = false;                          // can also begin there

    static const SkillMove* Find(std::string_view name);  // none for any other name
};
