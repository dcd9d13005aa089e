// Skills while the guide leads a new player: the second one is learnt with fixed values, without the server.
#pragma once
#include "game/battle/skills/SkillsItem.h"

struct GuidedSkills {
    static void Begin();
    static void Learn(SkillsItem& skill);
    static void PointAt(const char* step);  // of the hand, until a skill was taken along
    static void GoOn();                     // the hand leaves, and the guide talks
};
