// Plays sounds on fifteen sources. Each sound takes a free one, which is free again when the sound has ended.
#pragma once
#include "engine/sound/AudioSource.h"
#include "game/core/Game.h"

using SoundClip = std::shared_ptr<const AudioClip>;

// Watches one source. Its object is active while it plays; switching the object off ends the sound and frees the slot.
class SoundState : public Component {
public:
    Ref<AudioSource> m_audioSource;
    std::string volumeType;  // "BackgroundMusic" or "SoundEffects": the volume that it follows

    void SetVolume();
    void Free();
    void OnCreated() override { m_audioSource = node->GetOrAdd<AudioSource>(); }
    void OnFrame() override;

private:
    friend class MemoryPool_Sound;
    Task Repeat(bool beginStart, float repeatStart, float repeatEnd);
    bool counted = false;      // one of the few that may sound at once in a party's stage
    bool isRepeating = false;  // repeats a part of its sound until it is stopped
};

// Functions that start a sound return its source's object, null if all sources are busy. `isEffect` decides whether the
// volume of effects or of music holds.
class MemoryPool_Sound : public Component {
public:
    static Ref<MemoryPool_Sound> Instance();  // null once the game quits
    static bool isInstance() { return bool(instance); }
    bool HasFreeSlot() const;  // if not, `NewItem` plays nothing

    Ref<Node> NewItem(SoundClip clip, bool isEffect = true, bool loop = false, float delay = 0, float pitch = 1,
                      float startTime = 0);
    Ref<Node> NewItem(std::string_view audioName, bool isEffect = true, bool loop = false, float delay = 0,
                      float startTime = 0, float pitch = 1);
    // Replaces the music. If all sources are busy, or too many sounds play in a party's stage, it starts as soon as it
    // can.
    void PlayMusic(std::string_view name, bool isEffect, bool loop, float delay);
    // Plays the start-up music on the first source, even if that is busy.
    void StartNewItem(bool loop, float delay = 0);
    // Repeats the part between the two times, in seconds. With `beginStart` the sound first plays from its beginning.
    Ref<Node> NewItemSectionRepeat(std::string_view audioName, bool beginStart, float repeatStart, float repeatEnd,
                                   float pitch = 1);

    void StopItem(std::string_view audioName);                   // stops the first sound with exactly this name
    Ref<AudioSource> FindItem(std::string_view namePart) const;  // source of the first sound whose name contains this
    void ClearItem();                                            // stops music and effects
    void StopMusic();
    void UpdateVolumes();

    // The sound from its bundle; if no bundle has it, one that is made to suit its name.
    static SoundClip Find(std::string_view audioName);
    static SoundClip FindInBundles(std::string_view audioName);      // null if no bundle has it
    static List<std::string> BundlesOf(std::string_view audioName);  // the bundles to search, in this order

    void OnCreated() override;
    void OnFrame() override;

private:
    struct PlaybackOptions {
        bool volumeType = true, loop = false;
        float delay = 0, pitch = 1, startTime = 0;
        bool counts = true;
    };
    Ref<SoundState> Take();  // marks a free source as used; null if all are busy
    Ref<Node> Play(const SoundClip& clip, const PlaybackOptions& manner);
    bool HasReachedPartyLimit() const;
    static inline Ref<MemoryPool_Sound> instance;
    List<Ref<SoundState>> slots;
    std::function<bool()> startPendingMusic;  // tries to start the music that waits for a source; true once it plays
};
