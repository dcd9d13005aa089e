// Effects where a tool meets the ground: chips of stone, falling grass. They show the work of all players, but not
// while a panel is open.
#pragma once
#include "game/core/Game.h"

struct ProductionEffects {
    enum EffectKinds { None, MINE, JUNGLE_IDLE, JUNGLE_CUT };
    // Shows an effect to this player only. `loop`: repeats it until `EffectStop` is called. So far only tests call
    // these two: the work shows its effects by itself.
    static void EffectStart(EffectKinds kind, bool loop, Vec3 at);
    static void EffectStop(EffectKinds kind);
};
