// Sounds by name, and the sources that play them.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Node.h"

namespace engine {

class AudioClip {  // one channel, 16 bits
public:
    std::string name;
    int rate = 22050;
    std::int64_t frames = 0;
    float Length() const { return float(double(frames) / rate); }
    // Copies the samples from `start` on. Of long music, only these are decoded.
    std::function<void(std::int64_t start, std::span<std::int16_t> to)> read;

    static std::shared_ptr<AudioClip> Decode(std::string name, std::string file);  // OGG, WAV...; throws if damaged
};

class Sounds {
public:
    // Gets the sound from the source; if that has none, makes a short tone or a tune that suits the name. Returns null
    // for an empty name.
    static std::shared_ptr<const AudioClip> Find(std::string_view name);
    using Source = std::function<std::shared_ptr<const AudioClip>(std::string_view name)>;
    static void SetSource(Source source);
    static void Mute(bool on);  // sounds go on silently, and keep their time
};

// Plays in real time, whatever the time scale; where there is no sound card it keeps the same time in silence.
class AudioSource : public Component {
public:
    std::shared_ptr<const AudioClip> clip;  // setting it to null stops the sound
    float volume = 1, pitch = 1;            // changes are heard at once
    bool loop = false;
    float position = 0;  // seconds into the clip; may be set before and while playing

    void Play(float delay = 0);  // from the start, or from a position set before
    void Stop();
    bool IsPlaying() const;  // also while the delay runs
    void OnDisabled() override { Stop(); }
    AudioSource();
    ~AudioSource() override;
    static void PauseAll(bool on);  // while the game is put aside
    static void AdvanceAll();

private:
    struct Voice;
    void Advance(float seconds);
    void MovePosition(float seconds);
    void UpdateVoice();
    void EndVoice();
    std::unique_ptr<Voice> voice;
    float delay = 0;
    bool playing = false, begins = false;
};

}  // namespace engine
