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
    void AddPluckedTone(float start, float seconds, float from, float to, float loud, float bright = .3f) {
        auto first = std::size_t(start * rate), count = std::size_t(seconds * rate);
        float phase = 0;
        for (std::size_t i = 0; i < count; i++) {
            float f = float(i) / float(count);
            phase += (from + (to - from) * f) / rate * 6.2831853f;
            float wave = std::sin(phase) + bright * std::sin(phase * 2) + bright * bright * std::sin(phase * 3);
            float attack = std::min(1.f, float(i) / 90);  // without it, the tone would begin with a click
            Add(first + i, wave * loud * attack * (1 - f) * (1 - f));
        }
    }
    void AddNoise(float start, float seconds, float loud, float soft) {
        auto first = std::size_t(start * rate), count = std::size_t(seconds * rate);
        float last = 0;
        for (std::size_t i = 0; i < count; i++) {
            random = random * 1664525u + 1013904223u;
            float f = float(i) / float(count), white = float(random >> 8) / float(1 << 23) - 1;
            last += (white - last) * (1 - soft);
            Add(first + i, last * loud * std::sin(f * 3.14159f) * (1 - f));
        }
    }
    std::shared_ptr<AudioClip> Clip(std::string_view name) {
        auto clip = std::make_shared<AudioClip>();
        clip->name = name;
        clip->rate = rate;
        clip->frames = std::int64_t(length);
        clip->read = [tape = std::make_shared<Synthesizer>(std::move(*this))](std::int64_t start,
                                                                              std::span<std::int16_t> to) {
            tape->RenderNotesUpTo(std::size_t(start) + to.size());
            for (std::size_t i = 0; i < to.size(); i++)
                to[i] = std::int16_t(
                    ToInt(std::tanh(float(tape->samples[std::size_t(start) + i]) * loudest / 32767) * 30000));
        };
        return clip;
    }
};

float Frequency(int halfTones) { return 220 * std::pow(2.f, float(halfTones) / 12); }

// A tune of sixteen bars over four chords. The name decides melody and bass; battles are faster and darker. Each note
// is calculated only when it is about to be heard.
Synthesizer ComposeTune(std::uint32_t seed, bool battle) {
    auto roll = [&seed](int sides) { return int((seed = seed * 1664525u + 1013904223u) >> 16) % sides; };
    static constexpr int bright[] = {0, 2, 4, 7, 9}, dark[] = {0, 3, 5, 7, 10};
    static constexpr int roots[][4] = {{0, 9, 5, 7}, {0, 5, 9, 7}, {0, 7, 9, 5}, {0, -4, 3, -2}};
    const int* scale = battle ? dark : bright;
    const int* chords = roots[battle ? 3 : roll(3)];
    constexpr int steps = 128, lastBars = steps - 16, lastNote = steps - 4;
    float beat = battle ? .2f : .3f;
    int key = roll(7) - 3;
    int note = 5;  // of the melody, counted along the scale, which has five notes
    Synthesizer tape(beat * steps);
    auto pluck = [&](float at, float seconds, int halfTones, float loud, float bright) {
        tape.Later(at, [=](Synthesizer& t) {
            t.AddPluckedTone(at, seconds, Frequency(halfTones), Frequency(halfTones), loud, bright);
        });
    };
    for (int i = 0; i < steps; i++) {
        float at = beat * float(i);
        // The last two bars are one chord ahead, so that the tune comes home before it begins again.
        int root = key + chords[(i / 8 + (i < lastBars ? 0 : 1)) % 4];
        if (i % 4 == 0) pluck(at, beat * 4, root - 12, .16f, .5f);  // the bass, then the accompaniment and a drum
        if (i % 2 == 1) pluck(at, beat * 1.5f, root + (i % 4 == 1 ? 7 : 12), .05f, .3f);
        if (battle && i % 4 == 2) tape.Later(at, [at](Synthesizer& t) { t.AddNoise(at, .06f, .18f, .5f); });
        // The melody. Between the beats, it mostly rests.
        bool rests = i > lastNote || i % 8 == 7 || (i % 2 && roll(3));
        if (rests) continue;
        if (i == lastNote)  // ends on the nearest keynote
            note = note < 8 ? 5 : 10;
        else
            note = Clamp(note + roll(5) - 2, 2, 11);
        pluck(at, beat * 3, key + 12 * (note / 5) + scale[note % 5], .14f, .35f);
    }
    return tape;
}

// A kind of sounds: the words that name it, and what is heard.
struct Kind {
    struct Tone {
        float start, seconds, from, to, loud, bright = .3f;
    };
    struct Noise {
        float start, seconds, loud, soft;
    };
    std::vector<std::string_view> words;
    float differs;  // by how much the pitch differs from name to name
    std::vector<Tone> tones;
    std::vector<Noise> noises = {};
};

const Kind& KindOf(const std::string& name) {
    static const Kind other{{}, .04f, {{0, .25f, 440, 520, .36f}}};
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
    // The last word counts: "SlashHitEffect" is a hit, and a "Winter Wolf" that attacks does not sound like a win.
    const Kind* last = &other;
    std::size_t end = 0;
    for (auto& kind : kinds)
        for (auto word : kind.words)
            if (auto at = name.rfind(word); at != name.npos && at + word.size() > end) {
                end = at + word.size();
                last = &kind;
            }
    return *last;
}

}  // namespace

std::shared_ptr<AudioClip> Tones::Make(std::string_view asked) {
    std::string name(asked);
    std::uint32_t seed = 2166136261u;
    for (char& c : name) {
        seed = (seed ^ static_cast<unsigned char>(c)) * 16777619u;
        c = char(std::tolower(static_cast<unsigned char>(c)));
    }
    auto has = [&](std::initializer_list<std::string_view> words) {
        return std::any_of(words.begin(), words.end(), [&](auto word) { return name.find(word) != name.npos; });
    };
    // "Cave_Ambience", "DailyDungeonClear", "ClearRewardEnd" and "Arena 1 - mmo" are played as music, too.
    bool isCalmMusic = has({"ambience", "dungeonclear", "rewardend"});
    if (isCalmMusic || has({"bgm", "music", "theme", "- mmo"})) {
        bool isBattle = !isCalmMusic && has({"battle", "boss", "forest", "mountain", "pit", "arena", "raid", "chaos",
                                             "despair", "spirit"});
        return ComposeTune(seed, isBattle).Clip(asked);
    }
    const Kind& kind = KindOf(name);
    float pitch = 1 + float(seed % 7) * kind.differs, ends = 0;
    for (auto& tone : kind.tones) ends = std::max(ends, tone.start + tone.seconds);
    for (auto& noise : kind.noises) ends = std::max(ends, noise.start + noise.seconds);
    constexpr float lag = .03f;  // of the sound card, which would cut off the end
    Synthesizer tape(ends + lag);
    tape.random = seed;
    for (auto& one : kind.tones)
        tape.AddPluckedTone(one.start, one.seconds, one.from * pitch, one.to * pitch, one.loud, one.bright);
    for (auto& one : kind.noises) tape.AddNoise(one.start, one.seconds, one.loud, one.soft);
    return tape.Clip(asked);
}

}  // namespace engine
