#include "game/battle/player/SkillMoves.h"

static constexpr SkillMove moves[] = {
    {.name = "Bash", .free = .933f, .rest = .496f, .thaw = .5f},
    {.name = "Charge",
     .free = .899f,
     .rest = 1.134f,
     .thaw = .366f,
     .carryFrom = .366f,
     .carryTo = .899f,
     .inAir = true},
    {.name = "Blade Rain", .free = 2.8f, .rest = .645f, .thaw = .5f},
    {.name = "Fatal Slash", .free = 3.33f, .rest = 1.337f, .thaw = 1.866f, .cutIn = true},
    {.name = "Madness", .free = 4.38f, .rest = .387f, .thaw = 1.33f, .cutIn = true},
    {.name = "Raging Force", .free = 1.46f, .rest = .707f, .thaw = .733f},
    {.name = "Tornado Slash", .free = 3, .rest = .767f, .thaw = .833f, .whirlFrom = .966f, .whirlTo = 2.667f},
    {.name = "Sword Cannon", .free = 1.933f, .rest = .299f, .thaw = 1.066f, .inAir = true},
    {.name = "Sword Impact",
     .free = 1.23f,
     .rest = .433f,
     .thaw = .23f,
     .carryFrom = .267f,
     .carryTo = .967f,
     .carrySpeed = 12},
    {.name = "Unlimited Blades", .free = 2.5f, .rest = .667f, .thaw = .6f, .cutIn = true, .slowAt = 1.9f}};

const SkillMove* SkillMove::Find(std::string_view name) {
    for (auto& move : moves)
        if (move.name == name) return &move;
    return nullptr;
}
