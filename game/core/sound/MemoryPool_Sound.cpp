#include "game/core/sound/MemoryPool_Sound.h"

#include <unordered_set>

#include "engine/core/Loop.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/NoMusic.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stage.h"

FIELDS(SoundState, Component)
FIELDS(MemoryPool_Sound, Component)

constexpr int slotCount = 15, partyLimit = 6;

// --- Which bundle a sound lies in

static std::string StageBossBundle() {
    constexpr int stagesPerMap = GameManager::MAX_STAGE;
    constexpr int firstOwnMap = 10;
    constexpr int mapsOfABundle = 3;
    constexpr int lastBundle = 37;
    int map = GameInformation::StageAvailable / stagesPerMap + 1;
    int number = map < firstOwnMap ? 1 : (map - firstOwnMap) / mapsOfABundle + 2;
    return number == 1 || number > lastBundle ? "stagebossbundle" : "stageboss" + std::to_string(number) + "bundle";
}

static std::string MusicBundleName(std::string_view name) {
    for (char digit : {'1', '2', '3'})
        if (name.find(digit) != name.npos) return std::string("audiobgm") + digit + "bundle";
    return "audiobgmbundle";
}

List<std::string> MemoryPool_Sound::BundlesOf(std::string_view name) {
    auto has = [&](std::string_view part) { return name.find(part) != name.npos; };
    if (has("StageBoss")) return {StageBossBundle()};
    if (has("CooperativeBoss")) return {"monsteraudiosfxbundle"};
    if (has("BossRaid")) return {"bossraid"};
    if (has("NewMonster")) return {"stagemonsterbundle", "monsteraudiosfxbundle"};
    if (has("BGM")) return {MusicBundleName(name)};
    return {has("Ambience") ? "mine" : "audiosfxbundle", "monsteraudiosfxbundle", "petaudiosfxbundle"};
}

// Fighters ask for the same sounds all the time, so it is remembered which ones no bundle has.
SoundClip MemoryPool_Sound::FindInBundles(std::string_view audioName) {
    static std::unordered_set<std::string, TextHash, std::equal_to<>> missing;
    // `missing` holds only for these loaded bundles and this stage: the stage decides which bundle has a boss's sounds.
    static std::pair<int, int> asOf;
    std::pair now{AssetBundleLoader::changes, GameInformation::StageAvailable};
    constexpr std::size_t most = 1000;
    if (asOf != now || missing.size() >= most) missing.clear();
    asOf = now;
    if (missing.find(audioName) != missing.end()) return {};
    for (auto& bundle : BundlesOf(audioName))
        if (SoundClip clip = AssetBundleLoader::Sound(bundle, audioName)) return clip;
    missing.emplace(audioName);
    return {};
}
SoundClip MemoryPool_Sound::Find(std::string_view audioName) {
    SoundClip clip = FindInBundles(audioName);
    return clip ? clip : Sounds::Find(audioName);
}

// --- One source of sound

void SoundState::SetVolume() {
    m_audioSource->volume = volumeType != "BackgroundMusic" ? GameInformation::SoundEffects
                            : NoMusic::count                ? 0
                                                            : GameInformation::BackgroundMusic;
}

void SoundState::Free() {
    m_audioSource->clip = nullptr;
    counted = isRepeating = false;
    node->SetActive(false);
}

void SoundState::OnFrame() {
    if (!m_audioSource->IsPlaying() && !isRepeating) Free();
}

// Runs until the source is freed: an inactive object's tasks are stopped.
Task SoundState::Repeat(bool beginStart, float repeatStart, float repeatEnd) {
    isRepeating = true;
    if (beginStart) {
        m_audioSource->Play();
        co_await RealSeconds(repeatEnd);
    }
    while (true) {
        m_audioSource->Stop();
        m_audioSource->position = repeatStart;
        m_audioSource->Play();
        co_await RealSeconds(std::max(repeatEnd - repeatStart, .1f));
    }
}

// --- The pool

Ref<MemoryPool_Sound> MemoryPool_Sound::Instance() {
    if (!instance && !Loop::HasQuit()) Node::Create("MemoryPool_Sound")->Add<MemoryPool_Sound>();
    return instance;
}

void MemoryPool_Sound::OnCreated() {
    instance = this;
    node->KeepAcrossScenes();
    for (int i = 0; i < slotCount; i++) {
        slots.Add(Node::Create("SFXObject", node)->Add<SoundState>());
        slots.back()->node->SetActive(false);
    }
}

bool MemoryPool_Sound::HasFreeSlot() const {
    return std::any_of(slots.begin(), slots.end(), [](auto& slot) { return !slot->node->IsActiveIgnoringParents(); });
}

Ref<SoundState> MemoryPool_Sound::Take() {
    for (auto& slot : slots)
        if (!slot->node->IsActiveIgnoringParents()) {
            slot->node->SetActive(true);
            return slot;
        }
    return {};
}

static bool IsInPartysStage() {
    const std::string& scene = Scenes::Active();
    return (scene == "Forest" || scene == "CooperativeForest") && PartyLink::partyState != PartyState::NONE;
}

// In a party's stage the effects of all members are heard together, so only a few may sound at once.
bool MemoryPool_Sound::HasReachedPartyLimit() const {
    auto isCounted = [](const Ref<SoundState>& slot) { return slot->counted; };
    return std::count_if(slots.begin(), slots.end(), isCounted) >= partyLimit;
}

Ref<Node> MemoryPool_Sound::Play(const SoundClip& clip, const PlaybackOptions& manner) {
    Ref<SoundState> slot = clip ? Take() : Ref<SoundState>();
    if (!slot) return {};
    const bool isLimited = IsInPartysStage();
    if (isLimited && HasReachedPartyLimit()) {
        slot->Free();
        return slot->node;  // switched off, which tells the caller that nothing plays
    }
    if (isLimited) slot->counted = manner.counts;
    const bool isEffect = manner.volumeType;
    slot->volumeType = isEffect ? "SoundEffects" : "BackgroundMusic";
    slot->SetVolume();
    AudioSource& source = *slot->m_audioSource.Get();
    source.clip = clip;
    source.loop = manner.loop;
    source.pitch = manner.pitch;
    source.position = manner.startTime;
    source.Play(manner.delay);
    return slot->node;
}

Ref<Node> MemoryPool_Sound::NewItem(SoundClip clip, bool isEffect, bool loop, float delay, float pitch,
                                    float startTime) {
    return Play(clip, {isEffect, loop, delay, pitch, startTime});
}
Ref<Node> MemoryPool_Sound::NewItem(std::string_view audioName, bool isEffect, bool loop, float delay, float startTime,
                                    float pitch) {
    if (!HasFreeSlot()) return {};
    bool isMusic = audioName.find("BGM") != audioName.npos;
    return Play(Find(audioName), {isEffect, loop, delay, pitch, startTime, !isMusic});
}

void MemoryPool_Sound::PlayMusic(std::string_view name, bool isEffect, bool loop, float delay) {
    StopMusic();
    if (name.empty()) return;
    startPendingMusic = [=, this, name = std::string(name)] {
        Ref<Node> object = NewItem(name, isEffect, loop, delay);
        return object && object->IsActiveIgnoringParents();
    };
    OnFrame();  // tries it at once, and if need be again in each frame
}
void MemoryPool_Sound::OnFrame() {
    if (startPendingMusic && startPendingMusic()) startPendingMusic = {};
}

void MemoryPool_Sound::StartNewItem(bool loop, float delay) {
    slots[0]->Free();
    Play(Sounds::Find("BGMStartCharacterScreen"), {.volumeType = false, .loop = loop, .delay = delay, .counts = false});
}

Ref<Node> MemoryPool_Sound::NewItemSectionRepeat(std::string_view audioName, bool beginStart, float repeatStart,
                                                 float repeatEnd, float pitch) {
    constexpr bool isEffect = true, loop = false;
    constexpr float delay = 0, startTime = 0;
    Ref<Node> object = NewItem(audioName, isEffect, loop, delay, startTime, pitch);
    if (object && object->IsActiveIgnoringParents()) {
        auto slot = object->Get<SoundState>();
        slot->StartTask(slot->Repeat(beginStart, repeatStart, repeatEnd));
    }
    return object;
}

void MemoryPool_Sound::StopItem(std::string_view audioName) {
    for (auto& slot : slots)
        if (const SoundClip& clip = slot->m_audioSource->clip; clip && clip->name == audioName) return slot->Free();
}
Ref<AudioSource> MemoryPool_Sound::FindItem(std::string_view namePart) const {
    for (auto& slot : slots)
        if (const SoundClip& clip = slot->m_audioSource->clip; clip && clip->name.find(namePart) != std::string::npos)
            return slot->m_audioSource;
    return {};
}
void MemoryPool_Sound::ClearItem() {
    startPendingMusic = {};
    for (auto& slot : slots) slot->Free();
}
void MemoryPool_Sound::StopMusic() {
    startPendingMusic = {};
    for (auto& slot : slots)
        if (slot->volumeType == "BackgroundMusic") slot->Free();
}
void MemoryPool_Sound::UpdateVolumes() {
    for (auto& slot : slots) slot->SetVolume();
}

static void AddToNoMusicCount(int more) {
    NoMusic::count += more;
    if (MemoryPool_Sound::isInstance()) MemoryPool_Sound::Instance()->UpdateVolumes();
}
NoMusic::NoMusic() { AddToNoMusicCount(1); }
NoMusic::~NoMusic() { AddToNoMusicCount(-1); }
