// Plays the sounds that a figure's animations ask for by their event "playSound".
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/sound/MemoryPool_Sound.h"

inline void EnableMotionSounds(SkeletonAnimation& figure) {
    figure.onEvent.Add([](const SkeletonEvent& event) {
        if (event.name == "playSound") MemoryPool_Sound::Instance()->NewItem(event.text);
    });
}
