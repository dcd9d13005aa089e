// Music and effects by name, as screens and battles ask for them, and the player's two volumes.
#pragma once
#include "game/core/sound/AudioNames.h"
#include "game/core/sound/MemoryPool_Sound.h"

class SoundManager {
public:
    // PlayBGM replaces the music. With a clip in place of a name it also ends all effects, as StopBGM does.
    static void PlayBGM(std::string_view name, bool isEffect = false, bool loop = true, float delay = -1);
    static void PlayBGM(SoundClip clip, bool isEffect = false, bool loop = true, float delay = -1, float pitch = 1);
    static void PlayVillageMusic();  // starts the village's music again after a panel that had its own
    static void StartPlayBGM(bool loop = true, float delay = -1);  // plays the title's music
    static void StopBGM();
    static void StopBGM(std::string_view name) { StopSFX(name); }
    static bool IsPlaying(std::string_view namePart);  // whether a sound plays whose name contains this

    // Play an effect; by default once, without delay and at its own pitch.
    static void PlaySFX(std::string_view name);
    static void PlaySFX(SoundClip clip);
    static void PlaySFX(std::string_view name, std::string_view bundle, bool isEffect = true, bool loop = false,
                        float delay = 0, float pitch = 1);
    static void PlayButtonTapSFX() { PlaySFX(AudioNames::BUTTON_TAP_SFX); }
    static void PlaySFXEvent(std::string_view name) { PlaySFX(name, "event"); }
    static void PlaySFXDontDestroy(std::string_view name) { PlaySFX(name, "audiosfxbundle"); }
    static void StopSFX(std::string_view name);
    static void StopNPCSFX();

    // Volumes from 0 to 1. A new one is heard at once and stored on the phone.
    static float BGMVolume();
    static void SetBGMVolume(float volume);
    static float SFXVolume();
    static void SetSFXVolume(float volume);
    static void UpdateVolume();  // loads the stored volumes
};

class DropAudio : public Component {  // lets an animation play the sound of a star being engraved
public:
    void PlayStarEngraveAudio() { SoundManager::PlaySFX(AudioNames::STAR_ENGRAVED_SFX); }
};
