#include "game/core/sound/SoundManager.h"

#include "game/core/state/Currency.h"

static constexpr int slots = 15;
static List<Ref<AudioSource>> sources;
static Ref<AudioSource> music;

static Ref<AudioSource> Make(const char* name) {
    Ref<Node> node = Node::Create(name);
    node->KeepAcrossScenes();
    return node->Add<AudioSource>();
}

Ref<AudioSource> SoundManager::Free() {
    if (sources.empty() || !sources[0]) {
        sources.clear();
        for (int i = 0; i < slots; i++) sources.Add(Make("MemoryPool_Sound"));
    }
    for (auto& source : sources)
        if (!source->IsPlaying()) return source;
    return {};  // all are busy: one more would not be heard
}

void SoundManager::PlaySFX(std::string_view name, float delay, float pitch, bool loop) {
    auto clip = Sounds::Find(name);
    Ref<AudioSource> source = clip ? Free() : Ref<AudioSource>();
    if (!source) return;
    source->clip = clip, source->volume = GameInformation::SoundEffects, source->pitch = pitch, source->loop = loop,
    source->position = 0;
    source->Play(delay);
}

void SoundManager::StopSFX(std::string_view name) {
    for (auto& source : sources)
        if (source && source->IsPlaying() && source->clip->name == name) source->Stop();
}
bool SoundManager::IsPlaying(std::string_view name) {
    return std::any_of(sources.begin(), sources.end(),
                       [&](auto& source) { return source && source->IsPlaying() && source->clip->name == name; });
}

void SoundManager::PlayBGM(std::string_view name) {
    if (!music) music = Make("BGM");
    if (music->IsPlaying() && music->clip->name == name) return;
    music->clip = Sounds::Find(name);
    music->loop = true, music->volume = GameInformation::BackgroundMusic;
    music->Play();
}
void SoundManager::StopBGM() {
    if (music) music->Stop();
}
void SoundManager::SetVolumes() {
    if (music) music->volume = GameInformation::BackgroundMusic;
    for (auto& source : sources)
        if (source) source->volume = GameInformation::SoundEffects;
}
