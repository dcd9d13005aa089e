#include "engine/sound/Tones.h"

#include "engine/sound/AudioSource.h"

namespace engine {

namespace {

constexpr int rate = 22050;

struct Synthesizer {
    struct Free {
        void operator()(std::int16_t* all) const { std::free(all); }
    };
    static constexpr float loudest = 4;  // the sum of all notes stays below it
    std::size_t length;
    std::unique_ptr<std::int16_t[], Free> samples;  // zeros at first, which take no memory until a note is written
    // Notes that are not in `samples` yet, with the index of their first sample.
    std::deque<std::pair<std::size_t, std::function<void(Synthesizer&)>>> notes;
    std::uint32_t random = 12345;
    explicit Synthesizer(float seconds)
        : length(std::size_t(seconds * rate)), samples(static_cast<std::int16_t*>(std::calloc(length, 2))) {}

    void Later(float start, std::function<void(Synthesizer&)> note) {
        notes.emplace_back(std::size_t(start * rate), std::move(note));
    }
    void RenderNotesUpTo(std::size_t sample) {
        for (; !notes.empty() && notes.front().first < sample; notes.pop_front()) notes.front().second(*this);
    }

    // What rings on over the end of a tune is heard when the tune begins again.
    void Add(std::size_t sample, float value) {
        auto& sum = samples[sample < length ? sample : sample - length];
        sum = std::int16_t(float(sum) + value * 32767 / loudest);
    }

    // A plucked tone that glides from one pitch to another and dies away.
    void AddPluckedTone(float start, float seconds, float from, float to, float loudness, float brightness = .3f) {
        auto first = std::size_t(start * rate), count = std::size_t(seconds * rate);
        float phase = 0;
        for (std::size_t i = 0; i < count; i++) {
            float f = float(i) / float(count);
            phase += (from + (to - from) * f) / rate * 6.2831853f;
            float wave =
                std::sin(phase) + brightness * std::sin(phase * 2) + brightness * brightness * std::sin(phase * 3);
            float attack = std::min(1.f, float(i) / 90);  // without it, the tone would begin with a click
            Add(first + i, wave * loudness * attack * (1 - f) * (1 - f));
        }
    }
    void AddNoise(float start, float seconds, float loudness, float softness) {
        auto first = std::size_t(start * rate), count = std::size_t(seconds * rate);
        float last = 0;
        for (std::size_t i = 0; i < count; i++) {
            random = random * 1664525u + 1013904223u;
            float f = float(i) / float(count), white = float(random >> 8) / float(1 << 23) - 1;
            last += (white - last) * (1 - softness);
            Add(first + i, last * loudness * std::sin(f * 3.14159f) * (1 - f));
        }
    }
    std::shared_ptr<AudioClip> Clip(std::string_view name) {
        auto clip = std::make_shared<AudioClip>();
        clip->name = name;
        clip->rate = rate;
        clip->frames = std::int64_t(length);
        clip->read = [sound = std::make_shared<Synthesizer>(std::move(*this))](std::int64_t start,
                                                                               std::span<std::int16_t> to) {
            sound->RenderNotesUpTo(std::size_t(start) + to.size());
            for (std::size_t i = 0; i < to.size(); i++)
                to[i] = std::int16_t(
                    ToInt(std::tanh(float(sound->samples[std::size_t(start) + i]) * loudest / 32767) * 30000));
        };
        return clip;
    }
};

float Frequency(int halfTones) { return 220 * std::pow(2.f, float(halfTones) / 12); }

// Composes a tune of sixteen bars over four chords. The seed decides melody and bass; battles are faster and darker.
// Each note is calculated only when it is about to be heard.
class Composer {
public:
    Composer(std::uint32_t seed, bool isForBattle)
        : random(seed), isForBattle(isForBattle), beat(isForBattle ? .2f : .3f), sound(beat * steps) {
        static constexpr int calmChords[][4] = {{0, 9, 5, 7}, {0, 5, 9, 7}, {0, 7, 9, 5}};
        static constexpr int battleChords[] = {0, -4, 3, -2};
        chords = isForBattle ? battleChords : calmChords[Roll(3)];
        key = Roll(7) - 3;
    }
    Synthesizer Compose() {
        for (int step = 0; step < steps; step++) {
            AddChord(step);
            if (isForBattle && step % 4 == 2) AddDrum(step);
            if (!RestsAt(step)) AddMelodyNote(step);
        }
        return std::move(sound);
    }

private:
    static constexpr int stepsPerBar = 8, steps = 16 * stepsPerBar;
    static constexpr int lastNote = steps - 4;    // the step at which the melody ends
    static constexpr int octave = 12, fifth = 7;  // in half-tones

    struct Note {
        int halfTones;
        float steps, loudness, brightness;  // steps: how long it is heard
    };
    std::uint32_t random;
    bool isForBattle;
    float beat;  // seconds from step to step
    Synthesizer sound;
    const int* chords;   // the lowest note of each, in half-tones above the key
    int key;             // in half-tones
    int melodyNote = 5;  // counted along the scale, which has five notes

    int Roll(int sides) {
        random = random * 1664525u + 1013904223u;
        return int(random >> 16) % sides;
    }
    void Pluck(int step, const Note& note) {
        float start = beat * float(step), seconds = beat * note.steps;
        sound.Later(start, [start, seconds, note](Synthesizer& synthesizer) {
            float pitch = Frequency(note.halfTones);
            synthesizer.AddPluckedTone(start, seconds, pitch, pitch, note.loudness, note.brightness);
        });
    }

    void AddChord(int step) {
        // The last two bars are one chord ahead, so that the tune comes home before it begins again.
        bool isNearEnd = step >= steps - 2 * stepsPerBar;
        int bar = step / stepsPerBar + (isNearEnd ? 1 : 0);
        int root = key + chords[bar % 4];
        if (step % 4 == 0) Pluck(step, {.halfTones = root - octave, .steps = 4, .loudness = .16f, .brightness = .5f});
        if (step % 4 == 1) Pluck(step, {.halfTones = root + fifth, .steps = 1.5f, .loudness = .05f, .brightness = .3f});
        if (step % 4 == 3)
            Pluck(step, {.halfTones = root + octave, .steps = 1.5f, .loudness = .05f, .brightness = .3f});
    }
    void AddDrum(int step) {
        float start = beat * float(step);
        sound.Later(start, [start](Synthesizer& synthesizer) { synthesizer.AddNoise(start, .06f, .18f, .5f); });
    }

    bool RestsAt(int step) {
        bool isEndOfBar = step % stepsPerBar == stepsPerBar - 1, isBetweenBeats = step % 2 == 1;
        if (step > lastNote || isEndOfBar) return true;
        return isBetweenBeats && Roll(3) != 0;  // two of three times
    }
    void AddMelodyNote(int step) {
        static constexpr int brightScale[] = {0, 2, 4, 7, 9}, darkScale[] = {0, 3, 5, 7, 10};
        const int* scale = isForBattle ? darkScale : brightScale;
        if (step == lastNote)  // ends on the nearest keynote
            melodyNote = melodyNote < 8 ? 5 : 10;
        else
            melodyNote = Clamp(melodyNote + Roll(5) - 2, 2, 11);
        int halfTones = key + octave * (melodyNote / 5) + scale[melodyNote % 5];
        Pluck(step, {.halfTones = halfTones, .steps = 3, .loudness = .14f, .brightness = .35f});
    }
};

// A kind of sounds: the words that name it, and what is heard.
struct Kind {
    struct Tone {
        float start, seconds, from, to, loudness, brightness = .3f;
    };
    struct Noise {
        float start, seconds, loudness, softness;
    };
    std::vector<std::string_view> words;
    float pitchVariation;  // by how much the pitch differs from name to name
    std::vector<Tone> tones;
    std::vector<Noise> noises = {};
};

std::span<const Kind> Kinds() {
    // Each row has words of the sounds' names, how much the pitch differs from name to name, tones and noises.
    // Tones: start and length in seconds, first and last pitch in Hz, loudness, brightness.
    // Noises: start and length in seconds, loudness, softness.
    static const Kind kinds[] = {
        {{"tap", "button", "click"}, 0, {{0, .12f, 620, 780, .55f}}},
        {{"coin", "gold", "buy", "purchase", "item"}, 0, {{0, .12f, 988, 988, .3f}, {.08f, .27f, 1319, 1319, .35f}}},
        {{"fail", "error", "deny", "over", "restrict", "negative", "nopotion", "defeat"},
         0,
         {{0, .18f, 330, 300, .35f, .6f}, {.15f, .2f, 247, 200, .35f, .6f}}},
        {{"start", "success", "levelup", "clear", "collection", "win", "revive", "reward", "legend"},
         .04f,
         {{0, .5f, 440, 440, .2f}, {.1f, .5f, 554, 554, .2f}, {.2f, .5f, 659, 659, .2f}, {.3f, .5f, 880, 880, .2f}}},
        // something good is found
        {{"getsound", "package", "rare", "treasure", "engrave", "result"},
         0,
         {{0, .3f, 659, 659, .2f}, {.07f, .3f, 880, 880, .2f}, {.14f, .35f, 1109, 1109, .2f}}},
        // somebody is at work: steps that rise towards the outcome
        {{"upgrad", "advanc", "evolution", "production", "matching", "expbar"},
         0,
         {{0, .2f, 262, 262, .3f},
          {.12f, .2f, 294, 294, .3f},
          {.24f, .2f, 330, 330, .3f},
          {.36f, .25f, 392, 392, .3f}}},
        {{"unequip"}, 0, {{0, .14f, 392, 392, .34f}, {.07f, .16f, 262, 262, .34f}}},
        {{"equip", "regist"}, 0, {{0, .14f, 262, 262, .34f}, {.07f, .16f, 392, 392, .34f}}},
        {{"usepotion"}, 0, {{0, .12f, 240, 420, .4f}, {.13f, .14f, 280, 500, .4f}}},
        {{"card", "spin", "wheel", "tang"}, 0, {}, {{0, .12f, .8f, .5f}}},
        {{"cheer", "burning"}, 0, {}, {{0, .8f, .6f, .6f}}},
        {{"intromonster", "grawl"}, .04f, {{0, .8f, 95, 60, .22f, .8f}}, {{0, .7f, .5f, .85f}}},  // it growls
        {{"skill", "magic", "buff", "bash", "charge", "burst", "madness", "force", "shockwave", "cannon", "impact",
          "blades", "blade rain", "fatal slash", "tornado slash", "aoe", "wait", "cutscene", "transport"},
         .04f,
         {{0, .6f, 300, 900, .26f}},
         {{.2f, .5f, .42f, .4f}}},
        {{"attack", "swing", "sword", "slash", "battle", "shot"}, 0, {}, {{0, .2f, 1.4f, .8f}}},
        {{"hit", "damage", "break", "die", "dying", "dead", "explosion", "mining", "step", "bounce", "scream"},
         .04f,
         {{0, .2f, 170, 60, .42f, .5f}},
         {{0, .1f, .6f, .6f}}},
        {{"jump", "open", "appear"}, .04f, {{0, .2f, 300, 620, .4f}}}};
    return kinds;
}

// Returns the kind of the sound with this lowercase name. The last word counts: "slashhiteffect" is a hit, and a
// "winter wolf" that attacks does not sound like a win.
const Kind& KindOf(std::string_view name) {
    static const Kind other{{}, .04f, {{0, .25f, 440, 520, .36f}}};
    const Kind* last = &other;
    std::size_t lastEnd = 0;
    for (auto& kind : Kinds())
        for (auto word : kind.words) {
            auto start = name.rfind(word);
            if (start == name.npos || start + word.size() <= lastEnd) continue;
            lastEnd = start + word.size();
            last = &kind;
        }
    return *last;
}

Synthesizer RenderSound(const Kind& kind, std::uint32_t seed) {
    float end = 0;
    for (auto& tone : kind.tones) end = std::max(end, tone.start + tone.seconds);
    for (auto& noise : kind.noises) end = std::max(end, noise.start + noise.seconds);
    constexpr float lag = .03f;  // of the sound card, which would cut off the end
    Synthesizer sound(end + lag);
    sound.random = seed;
    float pitch = 1 + float(seed % 7) * kind.pitchVariation;
    for (auto& tone : kind.tones)
        sound.AddPluckedTone(tone.start, tone.seconds, tone.from * pitch, tone.to * pitch, tone.loudness,
                             tone.brightness);
    for (auto& noise : kind.noises) sound.AddNoise(noise.start, noise.seconds, noise.loudness, noise.softness);
    return sound;
}

std::uint32_t SeedFrom(std::string_view name) {
    std::uint32_t seed = 2166136261u;
    for (char c : name) seed = (seed ^ static_cast<unsigned char>(c)) * 16777619u;
    return seed;
}
std::string ToLowercase(std::string_view name) {
    std::string lower(name);
    for (char& c : lower) c = char(std::tolower(static_cast<unsigned char>(c)));
    return lower;
}
bool ContainsAny(std::string_view name, std::initializer_list<std::string_view> words) {
    return std::any_of(words.begin(), words.end(), [&](auto word) { return name.find(word) != name.npos; });
}

}  // namespace

std::shared_ptr<AudioClip> Tones::Make(std::string_view asked) {
    std::string name = ToLowercase(asked);
    std::uint32_t seed = SeedFrom(asked);
    // "Cave_Ambience", "DailyDungeonClear", "ClearRewardEnd" and "Arena 1 - mmo" are played as music, too.
    bool isCalmMusic = ContainsAny(name, {"ambience", "dungeonclear", "rewardend"});
    bool isMusic = isCalmMusic || ContainsAny(name, {"bgm", "music", "theme", "- mmo"});
    if (!isMusic) return RenderSound(KindOf(name), seed).Clip(asked);
    bool isForBattle = !isCalmMusic && ContainsAny(name, {"battle", "boss", "forest", "mountain", "pit", "arena",
                                                          "raid", "chaos", "despair", "spirit"});
    return Composer(seed, isForBattle).Compose().Clip(asked);
}

}  // namespace engine
