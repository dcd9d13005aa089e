// Music and effects by name, from a pool of sources that is kept across scenes.
#pragma once
#include "engine/sound/AudioSource.h"
#include "game/core/Game.h"

class SoundManager {
public:
    static void PlaySFX(std::string_view name, float delay = 0, float pitch = 1, bool loop = false);
    static void StopSFX(std::string_view name);
    static bool IsPlaying(std::string_view name);
    static void PlayBGM(std::string_view name);  // the one that plays already goes on
    static void StopBGM();
    static void SetVolumes();  // takes the settings' volumes at once

private:
    static Ref<AudioSource> Free();
};
