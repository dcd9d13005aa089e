// How each of the player's ten skills goes: a row each.
#pragma once
#include <string_view>

struct SkillMove {
    std::string_view name;
    float free;  // seconds until a blow or another skill may cut in, and the effect stays behind
    float rest;  // and then, on the ground: until the character stands again
    float thaw;  // seconds until the monsters that stood still for it go on
    bool cutIn = false;
    float carryFrom = 0, carryTo = 0, carrySpeed = 0;  // it bears the character forward meanwhile; units a second
    float whirlFrom = 0, whirlTo = 0;                  // draws it after the nearest monster
    float slowAt = 0;                                  // for a moment time stands almost still
    bool inAir = false;                                // can also begin there

    static const SkillMove* Find(std::string_view name);  // none for any other name
};
