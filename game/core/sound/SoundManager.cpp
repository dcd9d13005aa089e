#include "game/core/sound/SoundManager.h"

#include "engine/core/Time.h"
#include "engine/data/Settings.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/core/state/Currency.h"

FIELDS(DropAudio, Component)
CALLS(DropAudio, PlayStarEngraveAudio)

constexpr const char *musicKey = "GameInformation.BackgroundMusic", *effectsKey = "GameInformation.SoundEffects";

// --- Music

void SoundManager::PlayBGM(std::string_view name, bool isEffect, bool loop, float delay) {
    if (auto pool = MemoryPool_Sound::Instance()) pool->PlayMusic(name, isEffect, loop, delay);
}
void SoundManager::PlayVillageMusic() {
    if (Scenes::Active() == "Lobby" && !Scenes::IsDestroyingScene()) PlayBGM(AudioNames::BGM_LOBBY);
}
void SoundManager::PlayBGM(SoundClip clip, bool isEffect, bool loop, float delay, float pitch) {
    StopBGM();
    if (auto pool = MemoryPool_Sound::Instance()) pool->NewItem(std::move(clip), isEffect, loop, delay, pitch);
}
void SoundManager::StartPlayBGM(bool loop, float delay) {
    if (auto pool = MemoryPool_Sound::Instance()) pool->StartNewItem(loop, delay);
}
void SoundManager::StopBGM() {
    if (auto pool = MemoryPool_Sound::Instance()) pool->ClearItem();
}
bool SoundManager::IsPlaying(std::string_view namePart) {
    auto pool = MemoryPool_Sound::Instance();
    return pool && pool->FindItem(namePart);
}

// --- Effects

void SoundManager::PlaySFX(std::string_view name) {
    // The frame of the last tap. A button and the panel that it opens may both ask for this sound, but it is played
    // once.
    static std::int64_t tapped = -1;
    if (name == AudioNames::BUTTON_TAP_SFX) {
        if (tapped == Time::frame) return;
        tapped = Time::frame;
    }
    if (auto pool = MemoryPool_Sound::Instance()) pool->NewItem(name);
}
void SoundManager::PlaySFX(SoundClip clip) {
    if (auto pool = MemoryPool_Sound::Instance()) pool->NewItem(std::move(clip));
}
void SoundManager::PlaySFX(std::string_view name, std::string_view bundle, bool isEffect, bool loop, float delay,
                           float pitch) {
    SoundClip clip = AssetBundleLoader::Sound(bundle, name);
    if (!clip) clip = Sounds::Find(name);
    if (auto pool = MemoryPool_Sound::Instance()) pool->NewItem(clip, isEffect, loop, delay, pitch);
}
void SoundManager::StopSFX(std::string_view name) {
    if (auto pool = MemoryPool_Sound::Instance()) pool->StopItem(name);
}
void SoundManager::StopNPCSFX() {
    for (const char* person : {"Captain", "Blacksmith", "Merchant", "Mail", "Guide"}) StopSFX(person);
}

// --- Volumes

static void SetVolume(float& volume, const char* key, float to) {
    volume = to > 0 ? std::min(to, 1.f) : 0;
    Settings::SetFloat(key, volume);
    if (MemoryPool_Sound::isInstance()) MemoryPool_Sound::Instance()->UpdateVolumes();
}
float SoundManager::BGMVolume() { return GameInformation::BackgroundMusic; }
void SoundManager::SetBGMVolume(float volume) { SetVolume(GameInformation::BackgroundMusic, musicKey, volume); }
float SoundManager::SFXVolume() { return GameInformation::SoundEffects; }
void SoundManager::SetSFXVolume(float volume) { SetVolume(GameInformation::SoundEffects, effectsKey, volume); }
void SoundManager::UpdateVolume() {
    SetBGMVolume(Settings::GetFloat(musicKey, 1));
    SetSFXVolume(Settings::GetFloat(effectsKey, 1));
}
