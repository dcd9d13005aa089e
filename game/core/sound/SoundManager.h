// Music and effects by name, as screens and battles ask for them, and the player's two volumes.
#pragma once
#include "game/core/sound/AudioNames.h"
#include "game/core/sound/MemoryPool_Sound.h"

class SoundManager {
public:
    // One piece of music follows another; effects go on, but for StopBGM, which ends everything.
    static void PlayBGM(std::string_view name, bool isEffect = false, bool loop = true, float delay = -1);
    static void PlayBGM(SoundClip clip, bool isEffect = false, bool loop = true, float delay = -1, float pitch = 1);
    static void PlayVillageMusic();  // again, after a panel with its own, however that was closed
    static void StartPlayBGM(bool loop = true, float delay = -1);  // the title's
    static void StopBGM();
    static void StopBGM(std::string_view name) { StopSFX(name); }
    static bool IsPlaying(std::string_view namePart);  // anything whose name holds it

    // Once and at once, in its own pitch.
    static void PlaySFX(std::string_view name);
    static void PlaySFX(SoundClip clip);
    static void PlaySFX(std::string_view name, std::string_view bundle, bool isEffect = true, bool loop = false,
                        float delay = 0, float pitch = 1);
    static void PlayButtonTapSFX() { PlaySFX(AudioNames::BUTTON_TAP_SFX); }
    static void PlaySFXEvent(std::string_view name) { PlaySFX(name, "event"); }
    static void PlaySFXDontDestroy(std::string_view name) { PlaySFX(name, "audiosfxbundle"); }
    static void StopSFX(std::string_view name);
    static void StopNPCSFX();

    // From 0 to 1; heard at once and kept on the phone.
    static float BGMVolume();
    static void SetBGMVolume(float volume);
    static float SFXVolume();
    static void SetSFXVolume(float volume);
    static void UpdateVolume();  // what the phone has kept
};

class DropAudio : public Component {  // for clips that engrave a star
public:
    void PlayStarEngraveAudio() { SoundManager::PlaySFX(AudioNames::STAR_ENGRAVED_SFX); }
};
