// Figures whose motions say themselves what is to be heard, and when.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/sound/MemoryPool_Sound.h"

inline void EnableMotionSounds(SkeletonAnimation& figure) {
    figure.onEvent.Add([](const SkeletonEvent& event) {
        if (event.name == "playSound") MemoryPool_Sound::Instance()->NewItem(event.text);
    });
}
