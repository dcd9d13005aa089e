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
            Add(first + i, wave * loud * std::min(1.f, float(i) / 90) * (1 - f) * (1 - f));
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
        clip->name = name, clip->rate = rate, clip->frames = std::int64_t(length);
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
    constexpr int steps = 128;
    float beat = battle ? .2f : .3f;
    int key = roll(7) - 3, note = 5;
    Synthesizer tape(beat * steps);
    auto pluck = [&](float at, float seconds, int halfTones, float loud, float bright) {
        tape.Later(at, [=](Synthesizer& t) {
            t.AddPluckedTone(at, seconds, Frequency(halfTones), Frequency(halfTones), loud, bright);
        });
    };
    for (int i = 0; i < steps; i++) {
        float at = beat * float(i);
        int root = key + chords[i / 8 % 4];
        if (i % 4 == 0) pluck(at, beat * 4, root - 12, .16f, .5f);
        if (i % 2 == 1) pluck(at, beat * 1.5f, root + (i % 4 == 1 ? 7 : 12), .05f, .3f);
        if (i % 8 == 7 || (i % 2 && roll(3))) continue;
        note = Clamp(note + roll(5) - 2, 2, 11);
        pluck(at, beat * 3, key + 12 * (note / 5) + scale[note % 5], .14f, .35f);
        if (battle && i % 4 == 2) tape.Later(at, [at](Synthesizer& t) { t.AddNoise(at, .06f, .18f, .5f); });
    }
    return tape;
}

// What the words in a sound's name mean. The last one counts: "SlashHitEffect" is a hit, and a "Winter Wolf" that
// attacks does not sound like a win.
enum class Kind { Other, Tap, Coins, Refusal, Fanfare, Skill, Swing, Hit, Rise };
Kind KindOf(const std::string& name) {
    static const std::pair<Kind, std::vector<std::string_view>> kinds[] = {
        {Kind::Tap, {"tap", "button", "click"}},
        {Kind::Coins, {"coin", "gold", "buy", "purchase", "item"}},
        {Kind::Refusal, {"fail", "error", "deny", "over", "restrict", "negative", "nopotion", "defeat"}},
        {Kind::Fanfare, {"start", "success", "levelup", "clear", "collection", "win", "revive", "reward"}},
        {Kind::Skill,
         {"skill", "magic", "buff", "bash", "charge", "burst", "madness", "force", "shockwave", "cannon", "impact",
          "blades", "blade rain", "fatal slash", "tornado slash", "aoe", "wait"}},
        {Kind::Swing, {"attack", "swing", "sword", "slash"}},
        {Kind::Hit, {"hit", "damage", "break", "die", "dying", "dead", "explosion", "mining"}},
        {Kind::Rise, {"jump", "open", "appear"}}};
    Kind kind = Kind::Other;
    std::size_t end = 0;
    for (auto& [means, words] : kinds)
        for (auto word : words)
            if (auto at = name.rfind(word); at != name.npos && at + word.size() > end)
                end = at + word.size(), kind = means;
    return kind;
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
    // "Cave_Ambience", "DailyDungeonClear", "ClearRewardEnd" and "Arena 1 - mmo" are played as music, too.
    if (bool calm = has({"ambience", "dungeonclear", "rewardend"}); calm || has({"bgm", "music", "theme", "- mmo"})) {
        bool battle =
            has({"battle", "boss", "forest", "mountain", "pit", "arena", "raid", "chaos", "despair", "spirit"});
        return ComposeTune(seed, battle && !calm).Clip(asked);
    }
    float shift = 1 + float(seed % 7) * .04f;  // sounds of one kind differ a little by their names
    Kind kind = KindOf(name);
    bool isLong = kind == Kind::Skill || kind == Kind::Fanfare, isBlow = kind == Kind::Swing || kind == Kind::Hit;
    Synthesizer tape(isLong ? .9f : isBlow ? .2f : .35f);  // the shorter, the sooner its source is free for others
    tape.random = seed;
    switch (kind) {
        case Kind::Tap:
            tape.AddPluckedTone(0, .12f, 620, 780, .55f);
            break;
        case Kind::Coins:
            tape.AddPluckedTone(0, .12f, 988, 988, .3f), tape.AddPluckedTone(.08f, .27f, 1319, 1319, .35f);
            break;
        case Kind::Refusal:
            tape.AddPluckedTone(0, .18f, 330, 300, .35f, .6f), tape.AddPluckedTone(.15f, .2f, 247, 200, .35f, .6f);
            break;
        case Kind::Fanfare:
            for (int i = 0; int halfTones : {12, 16, 19, 24})
                tape.AddPluckedTone(.1f * float(i++), .5f, Frequency(halfTones) * shift, Frequency(halfTones) * shift,
                                    .2f);
            break;
        case Kind::Skill:
            tape.AddPluckedTone(0, .6f, 300 * shift, 900 * shift, .26f), tape.AddNoise(.2f, .5f, .42f, .4f);
            break;
        case Kind::Swing:
            tape.AddNoise(0, .2f, 1.4f, .8f);
            break;
        case Kind::Hit:
            tape.AddPluckedTone(0, .2f, 170 * shift, 60, .42f, .5f), tape.AddNoise(0, .1f, .6f, .6f);
            break;
        case Kind::Rise:
            tape.AddPluckedTone(0, .2f, 300 * shift, 620 * shift, .4f);
            break;
        case Kind::Other:
            tape.AddPluckedTone(0, .25f, 440 * shift, 520 * shift, .36f);
    }
    return tape.Clip(asked);
}

}  // namespace engine
