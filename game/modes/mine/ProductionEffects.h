// Chips fly and grass falls where a tool meets the ground, whoever holds it. An open panel hides them.
#pragma once
#include "game/core/Game.h"

struct ProductionEffects {
    enum EffectKinds { None, MINE, JUNGLE_IDLE, JUNGLE_CUT };
    // One for the player alone, as long as wanted; the work itself shows its own.
    static void EffectStart(EffectKinds kind, bool loop, Vec3 at);
    static void EffectStop(EffectKinds kind);
};
