#include "engine/sound/Tones.h"

#include "engine/sound/AudioSource.h"

namespace engine {

namespace {

constexpr int rate = 22050;

struct Synthesizer {
    struct Free {
        void operator()(float* all) const { std::free(all); }
    };
    std::size_t length;
    std::unique_ptr<float[], Free> samples;  // zeros at first, which take no memory until a note is written
    // Notes that are not in `samples` yet, with the index of their first sample.
    std::deque<std::pair<std::size_t, std::function<void(Synthesizer&)>>> notes;
    explicit Synthesizer(float seconds)
        : length(std::size_t(seconds * rate)), samples(static_cast<float*>(std::calloc(length, sizeof(float)))) {}

    void Later(float start, std::function<void(Synthesizer&)> note) {
        notes.emplace_back(std::size_t(start * rate), std::move(note));
    }
    void RenderNotesUpTo(std::size_t sample) {
        for (; !notes.empty() && notes.front().first < sample; notes.pop_front()) notes.front().second(*this);
    }

    // A plucked tone that glides from one pitch to another and dies away.
    void AddPluckedTone(float start, float seconds, float from, float to, float loud, float bright = .3f) {
        auto first = std::size_t(start * rate), count = std::size_t(seconds * rate);
        float phase = 0;
        for (std::size_t i = 0; i < count && first + i < length; i++) {
            float f = float(i) / float(count);
            phase += (from + (to - from) * f) / rate * 6.2831853f;
            float wave = std::sin(phase) + bright * std::sin(phase * 2) + bright * bright * std::sin(phase * 3);
            samples[first + i] += wave * loud * std::min(1.f, float(i) / 90) * (1 - f) * (1 - f);
        }
    }
    void AddNoise(float start, float seconds, float loud, float soft) {
        auto first = std::size_t(start * rate), count = std::size_t(seconds * rate);
        std::uint32_t random = 12345;
        float last = 0;
        for (std::size_t i = 0; i < count && first + i < length; i++) {
            random = random * 1664525u + 1013904223u;
            float f = float(i) / float(count), white = float(random >> 8) / float(1 << 23) - 1;
            last += (white - last) * (1 - soft);
            samples[first + i] += last * loud * std::sin(f * 3.14159f) * (1 - f);
        }
    }
    std::shared_ptr<AudioClip> Clip(std::string_view name) {
        auto clip = std::make_shared<AudioClip>();
        clip->name = name, clip->rate = rate, clip->frames = std::int64_t(length);
        clip->read = [tape = std::make_shared<Synthesizer>(std::move(*this))](std::int64_t start,
                                                                              std::span<std::int16_t> to) {
            tape->RenderNotesUpTo(std::size_t(start) + to.size());
            for (std::size_t i = 0; i < to.size(); i++)
                to[i] = std::int16_t(ToInt(std::tanh(tape->samples[std::size_t(start) + i]) * 30000));
        };
        return clip;
    }
};

float Frequency(int halfTones) { return 220 * std::pow(2.f, float(halfTones) / 12); }

// A tune of eight bars over four chords. The name decides melody and bass; battles are faster and darker. Each note is
// calculated only when it is about to be heard.
Synthesizer ComposeTune(std::uint32_t seed, bool battle) {
    auto roll = [&seed](int sides) { return int((seed = seed * 1664525u + 1013904223u) >> 16) % sides; };
    static constexpr int bright[] = {0, 2, 4, 7, 9}, dark[] = {0, 3, 5, 7, 10};
    static constexpr int roots[][4] = {{0, 9, 5, 7}, {0, 5, 9, 7}, {0, 7, 9, 5}, {0, -4, 3, -2}};
    const int* scale = battle ? dark : bright;
    const int* chords = roots[battle ? 3 : roll(3)];
    float beat = battle ? .2f : .3f;
    int key = roll(7) - 3, note = 5;
    Synthesizer tape(beat * 64);
    auto pluck = [&](float at, float seconds, int halfTones, float loud, float bright) {
        tape.Later(at, [=](Synthesizer& t) {
            t.AddPluckedTone(at, seconds, Frequency(halfTones), Frequency(halfTones), loud, bright);
        });
    };
    for (int i = 0; i < 64; i++) {
        float at = beat * float(i);
        int root = key + chords[i / 8 % 4];
        if (i % 4 == 0) pluck(at, beat * 4, root - 12, .22f, .5f);
        if (i % 2 == 1) pluck(at, beat * 1.5f, root + (i % 4 == 1 ? 7 : 12), .07f, .3f);
        if (i % 8 == 7 || (i % 2 && roll(3))) continue;
        note = Clamp(note + roll(5) - 2, 2, 11);
        pluck(at, beat * 3, key + 12 * (note / 5) + scale[note % 5], .2f, .35f);
        if (battle && i % 4 == 2) tape.Later(at, [at](Synthesizer& t) { t.AddNoise(at, .06f, .3f, .2f); });
    }
    return tape;
}

}  // namespace

std::shared_ptr<AudioClip> Tones::Make(std::string_view asked) {
    std::string name(asked);
    std::uint32_t seed = 2166136261u;
    for (char& c : name)
        seed = (seed ^ static_cast<unsigned char>(c)) * 16777619u,
        c = char(std::tolower(static_cast<unsigned char>(c)));
    auto has = [&](std::initializer_list<std::string_view> words) {
        return std::any_of(words.begin(), words.end(), [&](auto word) { return name.find(word) != name.npos; });
    };
    if (has({"bgm", "music", "theme"}))
        return ComposeTune(seed, has({"battle", "boss", "forest", "arena", "raid", "chaos"})).Clip(asked);
    float shift = 1 + float(seed % 7) * .04f;  // sounds of one kind differ a little by their names
    Synthesizer tape(has({"skill", "start", "success", "levelup", "clear", "collection"}) ? .9f : .35f);
    if (has({"tap", "button", "click"}))
        tape.AddPluckedTone(0, .12f, 620, 780, .4f);
    else if (has({"coin", "gold", "buy", "purchase", "item"}))
        tape.AddPluckedTone(0, .12f, 988, 988, .3f), tape.AddPluckedTone(.08f, .27f, 1319, 1319, .35f);
    else if (has({"fail", "error", "deny", "over"}))
        tape.AddPluckedTone(0, .18f, 330, 300, .4f, .6f), tape.AddPluckedTone(.15f, .2f, 247, 200, .4f, .6f);
    else if (has({"start", "success", "levelup", "clear", "collection", "win"}))
        for (int i = 0; i < 4; i++)
            tape.AddPluckedTone(.1f * float(i), .5f, Frequency(12 + i * 4) * shift, Frequency(12 + i * 4) * shift,
                                .25f);
    else if (has({"skill", "magic", "buff"}))
        tape.AddPluckedTone(0, .6f, 300 * shift, 900 * shift, .3f), tape.AddNoise(.2f, .5f, .5f, .4f);
    else if (has({"attack", "swing", "sword", "slash"}))
        tape.AddNoise(0, .2f, 1.1f, .35f);
    else if (has({"hit", "damage", "break", "die", "dead"}))
        tape.AddPluckedTone(0, .2f, 170 * shift, 60, .7f, .5f), tape.AddNoise(0, .1f, .8f, .6f);
    else if (has({"jump", "open", "appear"}))
        tape.AddPluckedTone(0, .2f, 300 * shift, 620 * shift, .35f);
    else
        tape.AddPluckedTone(0, .25f, 440 * shift, 520 * shift, .3f);
    return tape.Clip(asked);
}

}  // namespace engine
