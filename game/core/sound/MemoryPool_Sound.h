// Fifteen sound sources that are lent out, one to a sound, and come back when it has ended.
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
    bool isRepeating = false;  // goes on until it is stopped
};

// `volumeType` is true for effects, false for music. What starts a sound returns its object: none if all are busy.
class MemoryPool_Sound : public Component {
public:
    static Ref<MemoryPool_Sound> Instance();  // made with its sources; none once the game quits
    static bool isInstance() { return bool(instance); }

    Ref<Node> NewItem(SoundClip clip, bool isEffect = true, bool loop = false, float delay = 0, float pitch = 1,
                      float startTime = 0);
    Ref<Node> NewItem(std::string_view audioName, bool isEffect = true, bool loop = false, float delay = 0,
                      float startTime = 0, float pitch = 1);
    // In place of the music before; begins as soon as it can, when all sources or those of a party's stage are busy.
    void PlayMusic(std::string_view name, bool isEffect, bool loop, float delay);
    void StartNewItem(bool loop, float delay = 0);  // the start-up music, on the first source whatever it plays
    // From the beginning or from `repeatStart`; then what lies between the two times, again and again.
    Ref<Node> NewItemSectionRepeat(std::string_view audioName, bool beginStart, float repeatStart, float repeatEnd,
                                   float pitch = 1);

    void StopItem(std::string_view audioName);                   // the first of exactly this name
    Ref<AudioSource> FindItem(std::string_view namePart) const;  // the first whose name holds it
    void ClearItem();                                            // all, music and effects
    void StopMusic();
    void UpdateVolumes();

    // From the bundle that the name tells, else a made one that suits it.
    static SoundClip Find(std::string_view audioName);
    static SoundClip FindInBundles(std::string_view audioName);      // none if no bundle has it
    static List<std::string> BundlesOf(std::string_view audioName);  // where it is looked for, in this order

    void OnCreated() override;
    void OnFrame() override;

private:
    struct PlaybackOptions {
        bool volumeType = true, loop = false;
        float delay = 0, pitch = 1, startTime = 0;
        bool counts = true;
    };
    Ref<SoundState> Take();  // a free slot, now in use
    Ref<Node> Play(const SoundClip& clip, const PlaybackOptions& manner);
    static inline Ref<MemoryPool_Sound> instance;
    List<Ref<SoundState>> slots;
    std::function<bool()> startPendingMusic;  // tries to begin
};
