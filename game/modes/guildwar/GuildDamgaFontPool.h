// Damage numbers of the guild war: those of every fight, which keep the objects that have faded for the next ones.
#pragma once
#include "game/core/Game.h"

struct GuildDamgaFontPool {
    static void StartText(Color color, Vec3 at, int size, double damage);
};
