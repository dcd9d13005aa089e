#include "game/battle/rules/Motions.h"

#include "engine/skeleton/Figures.h"
#include "game/core/Game.h"

// Only the beginning of a name is compared: the row "[Skill] Charge" also counts for "[Skill] Charge Air". The first
// row that fits is used.
static constexpr std::pair<std::string_view, float> motionSeconds[] = {
    {"[Attack] Basic Combo 1", .95f},
    {"[Attack] Basic Combo 2", 1.4f},
    {"[Attack] Basic Combo 3", .8f},
    {"[Attack] Basic Combo 4", 1.05f},
    {"[Attack] Basic Combo 5", .7f},
    {"[Battle] Hit 1 BACKUP", 1.2f},
    {"[Battle] Hit 2 BACKUP", 1.2f},
    {"[Battle] Hit 3 Recover", 1.2f},
    {"[Battle] Hit 3", 2},
    {"[Battle] Dying", 1.6f},
    {"[Battle] Revive", 1.2f},
    {"[Skill] Bash", 1.2f},
    {"[Skill] Charge", .9f},
    {"[Skill] Sword Impact", 1.25f},
    {"[Skill] Raging Force", 1.6f},
    {"[Skill] Sword Cannon", 1.9f},
    {"[Skill] Unlimited Blades", 2.8f},
    {"[Skill] Blade Rain", 2.8f},
    {"[Skill] Tornado Slash", 3.2f},
    {"[Skill] Fatal Slash", 4.2f},
    {"[Skill] Madness", 4.4f},
    {"Hit3", 2.9f},  // a thrown monster lies on the ground
};

float Motions::Duration(std::string_view motion) {
    for (auto& [name, seconds] : motionSeconds)
        if (motion.starts_with(name)) return seconds;
    return 0;
}

static const bool told = [] {
    Figures::lasts = Motions::Duration;
    return true;
}();
