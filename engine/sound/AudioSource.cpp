#include "engine/sound/AudioSource.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <sndfile.h>

#include <chrono>
#include <future>
#include <numeric>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/core/UnusedAssets.h"
#include "engine/sound/Tones.h"

namespace engine {

FIELDS(AudioSource, Component, volume, pitch, loop)
CALLS(AudioSource, Stop)

// --- Clips

namespace {
struct MemoryFile {
    std::string bytes;
    sf_count_t at = 0;
};
sf_count_t SeekInMemory(sf_count_t offset, int from, void* pointer) {
    auto& file = *static_cast<MemoryFile*>(pointer);
    auto size = sf_count_t(file.bytes.size());
    sf_count_t base = 0;
    if (from == SEEK_CUR) base = file.at;
    if (from == SEEK_END) base = size;
    file.at = Clamp(base + offset, sf_count_t(0), size);
    return file.at;
}
sf_count_t ReadFromMemory(void* to, sf_count_t count, void* pointer) {
    auto& file = *static_cast<MemoryFile*>(pointer);
    count = std::min(count, sf_count_t(file.bytes.size()) - file.at);
    std::memcpy(to, file.bytes.data() + file.at, std::size_t(count));
    file.at += count;
    return count;
}
SF_VIRTUAL_IO memoryFileCallbacks{
    [](void* file) { return sf_count_t(static_cast<MemoryFile*>(file)->bytes.size()); },
    SeekInMemory,
    ReadFromMemory,
    [](const void*, sf_count_t, void*) { return sf_count_t(0); },
    [](void* file) { return static_cast<MemoryFile*>(file)->at; },
};

struct SoundFile {
    MemoryFile memory;
    SNDFILE* sound = nullptr;
    SF_INFO about{};
    explicit SoundFile(std::string bytes) : memory{std::move(bytes)} {
        sound = sf_open_virtual(&memoryFileCallbacks, SFM_READ, &about, &memory);
    }
    ~SoundFile() {
        if (sound) sf_close(sound);
    }
    bool IsUsable() const { return sound && about.channels >= 1 && about.samplerate >= 1000; }

    // Fills `to` with the samples from `start` on. Each is the average of all channels.
    void Read(std::int64_t start, std::span<std::int16_t> to) {
        auto channels = std::size_t(about.channels);
        std::vector<std::int16_t> all(to.size() * channels);
        sf_seek(sound, start, SEEK_SET);
        sf_readf_short(sound, all.data(), sf_count_t(to.size()));
        for (std::size_t i = 0; i < to.size(); i++) {
            auto first = all.begin() + std::ptrdiff_t(i * channels);
            int sum = std::accumulate(first, first + about.channels, 0);
            to[i] = std::int16_t(sum / about.channels);
        }
    }
};
}  // namespace

std::shared_ptr<AudioClip> AudioClip::Decode(std::string name, std::string bytes) {
    auto file = std::make_shared<SoundFile>(std::move(bytes));
    if (!file->IsUsable()) Fail("the sound " + name + " is damaged: " + sf_strerror(file->sound));
    auto clip = std::make_shared<AudioClip>();
    clip->name = std::move(name);
    clip->rate = file->about.samplerate;
    clip->frames = file->about.frames;
    clip->read = [file](std::int64_t start, std::span<std::int16_t> to) { file->Read(start, to); };
    return clip;
}

namespace {
struct Library {
    std::map<std::string, std::shared_ptr<const AudioClip>, std::less<>> known;
    Sounds::Source source;
    bool muted = false;
};
Library& L() {
    static auto& library = *[] {
        // shorter clips stay loaded, because most are sound effects, which are soon played again
        constexpr float shortSeconds = 8;
        OnFreeUnusedAssets([] {
            std::erase_if(L().known, [](auto& entry) {
                return entry.second.use_count() == 1 && entry.second->Length() > shortSeconds;
            });
        });
        return new Library;
    }();
    return library;
}
}  // namespace

std::shared_ptr<const AudioClip> Sounds::Find(std::string_view name) {
    if (name.empty()) return nullptr;
    if (auto found = L().known.find(name); found != L().known.end()) return found->second;
    constexpr std::size_t most = 1000;  // more than the game has: other players' games can name any sound
    if (L().known.size() >= most) std::erase_if(L().known, [](auto& entry) { return entry.second.use_count() == 1; });
    std::shared_ptr<const AudioClip> clip;
    if (L().source) Guard("sound " + std::string(name), [&] { clip = L().source(name); });
    if (!clip) clip = Tones::Make(name);
    return L().known[std::string(name)] = clip;
}
void Sounds::SetSource(Source source) {
    L().source = std::move(source);
    L().known.clear();
}
void Sounds::Mute(bool on) { L().muted = on; }

// --- The sound card

namespace {
// Whether the sound card is open. Another thread opens it, because the game would otherwise stand still for that time.
// Sounds that have begun before are heard as soon as it is open.
bool IsDeviceOpen() {
    static const auto open = std::async(std::launch::async, [] {
                                 ALCdevice* device = alcOpenDevice(nullptr);
                                 ALCcontext* context = device ? alcCreateContext(device, nullptr) : nullptr;
                                 return context && alcMakeContextCurrent(context);
                             }).share();
    return open.wait_for(std::chrono::seconds(0)) == std::future_status::ready && open.get();
}
std::vector<AudioSource*>& PlayingSources() {
    static auto& playing = *new std::vector<AudioSource*>;
    return playing;
}

// Voices that were stopped, and for how many more frames they are kept. They fall silent meanwhile: one that is taken
// away at once ends with a click.
std::vector<std::pair<std::shared_ptr<void>, int>>& EndingVoices() {
    static auto& ending = *new std::vector<std::pair<std::shared_ptr<void>, int>>;
    return ending;
}
}  // namespace

// The sound card's queue. It gets pieces of a third of a second, so that music is never decoded whole.
struct AudioSource::Voice {
    ALuint source = 0;
    std::array<ALuint, 4> buffers{};
    std::int64_t next = 0;  // the clip's first sample that is not in the queue yet

    Voice() {
        alGenSources(1, &source);
        alGenBuffers(ALsizei(buffers.size()), buffers.data());
    }
    ~Voice() {
        alSourceStop(source);
        alSourcei(source, AL_BUFFER, 0);
        alDeleteSources(1, &source);
        alDeleteBuffers(ALsizei(buffers.size()), buffers.data());
    }
    void Start(const AudioClip& clip, bool loop, float position) {
        next = std::int64_t(position * float(clip.rate));
        for (ALuint buffer : buffers) FillBuffer(clip, loop, buffer);
        alSourcePlay(source);
    }
    void FillBuffer(const AudioClip& clip, bool loop, ALuint buffer) {
        std::vector<std::int16_t> samples;
        std::int64_t piece = clip.rate / 3;
        while (std::int64_t(samples.size()) < piece) {
            if (next >= clip.frames && loop) next = 0;
            std::int64_t count = std::min(piece - std::int64_t(samples.size()), clip.frames - next);
            if (count <= 0) break;
            samples.resize(samples.size() + std::size_t(count));
            clip.read(next, std::span(samples).last(std::size_t(count)));
            next += count;
        }
        if (samples.empty()) return;
        alBufferData(buffer, AL_FORMAT_MONO16, samples.data(), ALsizei(samples.size() * sizeof samples[0]), clip.rate);
        alSourceQueueBuffers(source, 1, &buffer);
    }
    void RefillPlayedBuffers(const AudioClip& clip, bool loop) {
        ALint played = 0, state = 0;
        alGetSourcei(source, AL_BUFFERS_PROCESSED, &played);
        for (; played > 0; played--) {
            ALuint buffer;
            alSourceUnqueueBuffers(source, 1, &buffer);
            FillBuffer(clip, loop, buffer);
        }
        alGetSourcei(source, AL_SOURCE_STATE, &state);
        bool hasRunDry = state == AL_STOPPED && next < clip.frames;  // while the game stood still
        if (hasRunDry) alSourcePlay(source);
    }
};

void AudioSource::PauseAll(bool on) {
    for (auto* one : PlayingSources()) {
        if (!one->voice) continue;
        ALint state = 0;
        alGetSourcei(one->voice->source, AL_SOURCE_STATE, &state);
        if (on)
            alSourcePause(one->voice->source);
        else if (state == AL_PAUSED)  // one that had ended would begin again
            alSourcePlay(one->voice->source);
    }
}

AudioSource::AudioSource() = default;
AudioSource::~AudioSource() {
    EndVoice();
    std::erase(PlayingSources(), this);
}

void AudioSource::EndVoice() {
    constexpr int framesToFallSilent = 4;
    if (!voice) return;
    alSourcef(voice->source, AL_GAIN, 0);
    EndingVoices().emplace_back(std::shared_ptr<Voice>(std::move(voice)), framesToFallSilent);
}

void AudioSource::Play(float later) {
    static bool hooked = false;
    if (!hooked) Loop::On(Loop::Phase::End, AdvanceAll);
    hooked = true;
    if (playing) position = 0;  // a clip that plays already starts again
    EndVoice();
    playing = begins = bool(clip);
    delay = std::max(later, 0.f);
    if (playing && std::find(PlayingSources().begin(), PlayingSources().end(), this) == PlayingSources().end())
        PlayingSources().push_back(this);
}

void AudioSource::Stop() {
    playing = false;
    position = 0;
    EndVoice();
}

bool AudioSource::IsPlaying() const { return playing && clip; }

void AudioSource::AdvanceAll() {
    auto& all = PlayingSources();
    for (std::size_t i = 0; i < all.size(); i++) all[i]->Advance(Time::unscaledDelta);
    std::erase_if(all, [](AudioSource* source) { return !source->playing; });
    for (auto& [voice, framesLeft] : EndingVoices()) framesLeft--;
    std::erase_if(EndingVoices(), [](auto& one) { return one.second == 0; });
}

void AudioSource::Advance(float seconds) {
    if (!clip) Stop();
    if (!playing) return;
    if (delay > 0) delay -= seconds;
    if (delay > 0) return;
    MovePosition(begins ? 0 : seconds);  // at first, the time that has passed was before its first sample
    begins = false;
    bool isHeard = playing && !L().muted && Time::UsesSystemClock() && IsDeviceOpen();
    if (isHeard) UpdateVoice();
}

// At the clip's end, the sound stops or begins again.
void AudioSource::MovePosition(float seconds) {
    position += seconds * std::max(pitch, 0.f);
    bool isAtEnd = position >= clip->Length();
    if (!isAtEnd) return;
    if (loop)
        position = std::fmod(position, std::max(clip->Length(), .01f));
    else
        Stop();
}

// Gives the sound card the next samples, and the volume and pitch as they are now.
void AudioSource::UpdateVoice() {
    if (!voice) {
        voice = std::make_unique<Voice>();
        voice->Start(*clip, loop, position);
    }
    alSourcef(voice->source, AL_GAIN, Clamp01(volume));
    alSourcef(voice->source, AL_PITCH, std::max(pitch, .01f));
    voice->RefillPlayedBuffers(*clip, loop);
}

}  // namespace engine
