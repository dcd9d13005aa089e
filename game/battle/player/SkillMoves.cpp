#include "game/battle/player/SkillMoves.h"

static constexpr SkillMove moves[] = {
    {.name = "Bash", .free = .933f, .rest = .496f, .monsterStopSeconds = .5f},
    {.name = "Charge",
     .free = .899f,
     .rest = 1.134f,
     .monsterStopSeconds = .366f,
     .dashStartSeconds = .366f,
     .dashEndSeconds = .899f,
     .worksInAir = true},
    {.name = "Blade Rain", .free = 2.8f, .rest = .645f, .monsterStopSeconds = .5f},
    {.name = "Fatal Slash", .free = 3.33f, .rest = 1.337f, .monsterStopSeconds = 1.866f, .showsCutIn = true},
    {.name = "Madness", .free = 4.38f, .rest = .387f, .monsterStopSeconds = 1.33f, .showsCutIn = true},
    {.name = "Raging Force", .free = 1.46f, .rest = .707f, .monsterStopSeconds = .733f},
    {.name = "Tornado Slash",
     .free = 3,
     .rest = .767f,
     .monsterStopSeconds = .833f,
     .dashToEnemyStartSeconds = .966f,
     .dashToEnemyEndSeconds = 2.667f},
    {.name = "Sword Cannon", .free = 1.933f, .rest = .299f, .monsterStopSeconds = 1.066f, .worksInAir = true},
    {.name = "Sword Impact",
     .free = 1.23f,
     .rest = .433f,
     .monsterStopSeconds = .23f,
     .dashStartSeconds = .267f,
     .dashEndSeconds = .967f,
     .dashSpeed = 12},
    {.name = "Unlimited Blades",
     .free = 2.5f,
     .rest = .667f,
     .monsterStopSeconds = .6f,
     .showsCutIn = true,
     .slowMotionStartSeconds = 1.9f}};

const SkillMove* SkillMove::Find(std::string_view name) {
    for (auto& move : moves)
        if (move.name == name) return &move;
    return nullptr;
}
