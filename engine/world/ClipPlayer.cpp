#include "engine/world/ClipPlayer.h"

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/core/Turns.h"
#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"

namespace engine {

FIELDS(ClipPlayer, Component, clips, playFirst)
FIELDS(SpriteSequence, Component, sprites, loop, hideAtEnd)
FIELDS(CameraShake, Component)
CALLS(ClipPlayer, Play, Stop)
CALLS(SpriteSequence, Restart)
CALLS(CameraShake, Shake)

static auto& All() {
    static auto& clips = *new std::map<std::string, std::shared_ptr<const Clip>>;
    return clips;
}
std::shared_ptr<const Clip> Clips::Find(const std::string& name) {
    auto found = All().find(name);
    return found == All().end() ? nullptr : found->second;
}
void Clips::Add(Clip clip) {
    std::string name = clip.name;
    All()[name] = std::make_shared<const Clip>(std::move(clip));
}

// Words in quotes come with their first quote.
static std::string WithoutQuote(std::string word) {
    if (word.starts_with('"')) word.erase(0, 1);
    return word;
}

// Reads the first word of a track, such as "x" or "Icon/turn".
static Clip::Track TrackWithoutKeys(const std::string& word) {
    auto slash = word.rfind('/');
    if (slash == std::string::npos) return {.path = "", .what = word, .keys = {}};
    return {.path = word.substr(0, slash), .what = word.substr(slash + 1), .keys = {}};
}

// Reads a motion's name, such as "Run", or "Jump." if it is played only once.
static Clip::Key MotionKey(float time, const std::string& value) {
    std::string motion = WithoutQuote(value);
    bool once = motion.ends_with('.');
    if (once) motion.pop_back();
    return {.time = time, .value = 0, .motion = motion, .loop = !once};
}

// Reads a line such as "turn 0=0 0.6=360" or "call 0.3=PlaySound", and adds it to the clip.
static void ReadTrack(const TemplateLine& line, Clip& clip) {
    Clip::Track track = TrackWithoutKeys(line.words[0]);
    for (std::size_t i = 1; i < line.words.size(); i++) {
        const std::string& word = line.words[i];
        auto equals = word.find('=');
        if (equals == std::string::npos) Fail(line.Place() + ": a key is written time=value");
        float time = float(ParseDouble(word.substr(0, equals)));
        std::string value = word.substr(equals + 1);
        if (track.what == "call")
            clip.calls.emplace_back(time, value);
        else if (track.what == "plays")
            track.keys.push_back(MotionKey(time, value));
        else
            track.keys.push_back({time, float(ParseDouble(value))});
    }
    if (track.what != "call") clip.tracks.push_back(std::move(track));
}

static void ReadClip(const TemplateLine& line) {
    Clip clip{WithoutQuote(line.words.at(1))};
    clip.length = float(ParseDouble(line.words.at(2)));
    clip.loop = line.words.size() > 3 && line.words[3] == "loop";
    for (auto& track : line.below) ReadTrack(track, clip);
    Clips::Add(std::move(clip));
}
static const bool isClipReaderAdded = [] {
    Templates::AddDefinitionKind("clip", ReadClip);
    return true;
}();

static Turns<ClipPlayer>& Players() {
    static auto& running = *new Turns<ClipPlayer>;
    return running;
}

void ClipPlayer::OnEnabled() {
    static bool hooked = false;
    if (!hooked) Loop::On(Loop::Phase::Animate, AdvanceAll);
    hooked = true;
    Players().Join(this);
    for (auto& name : clips)
        if (!HasClip(name)) AddClip(name, Clips::Find(name));
    if (!playFirst.empty()) Play(playFirst);
}
void ClipPlayer::OnDisabled() {
    Players().Leave(this);
    Stop();
}

void ClipPlayer::AdvanceAll() {
    Players().Each([](ClipPlayer& one) {
        if (one.playing.clip) Guard("clip", [&] { one.Advance(one.unscaled ? Time::unscaledDelta : Time::delta); });
    });
}

void ClipPlayer::AddClip(const std::string& name, std::shared_ptr<const Clip> clip) {
    if (clip) known[name] = {std::move(clip)};
}
bool ClipPlayer::HasClip(const std::string& name) const { return known.count(name) > 0; }
void ClipPlayer::Play(const std::string& name) {
    auto found = known.find(name);
    if (found == known.end()) return;
    playing = found->second;
    playingClipName = name;
    time = 0;
    begun = false;
    Show(0);
}
void ClipPlayer::Stop() { playing = {}; }
bool ClipPlayer::IsPlaying(std::string_view name) const {
    return playing.clip && (name.empty() || playingClipName == name);
}
float ClipPlayer::Length(const std::string& name) const {
    auto found = known.find(name);
    return found == known.end() ? 0 : found->second.clip->length;
}
void ClipPlayer::SetSpeed(const std::string& name, float speed) {
    if (auto found = known.find(name); found != known.end()) found->second.speed = speed;
    if (playingClipName == name) playing.speed = speed;
}
void ClipPlayer::SetTime(float seconds) {
    time = seconds;
    if (playing.clip) Show(time);
}

namespace {
// The part of a clip that plays in one frame.
struct PlayedPart {
    float before, now;  // if the clip begins again in this frame, `now` is a time in its next round
    bool isFirst, beginsAgain;

    bool Contains(float time) const {
        if (isFirst && time == 0) return true;
        bool isNew = time > before, isReached = time <= now;
        return beginsAgain ? isNew || isReached : isNew && isReached;
    }
};
}  // namespace

// Calls the operation of the first component that has it.
static void CallOperation(const Node& node, const std::string& operation) {
    for (auto& component : node.GetAll<Component>())
        if (component->info->FindOperation(operation, 0)) {
            component->Call(operation);
            return;
        }
}

static void MakeCalls(const Clip& clip, const PlayedPart& part, Ref<Node> node) {
    for (auto& [time, operation] : clip.calls) {
        if (!part.Contains(time)) continue;
        if (!node) return;  // the call before has destroyed it
        CallOperation(*node, operation);
    }
}

void ClipPlayer::Advance(float seconds) {
    auto clip = playing.clip;  // a call may play another clip, which changes `playing` and `time`
    float before = time;
    time += seconds * playing.speed;
    bool isAtEnd = time >= clip->length, beginsAgain = isAtEnd && clip->loop, isOver = isAtEnd && !clip->loop;
    if (beginsAgain && clip->length > 0) time = std::fmod(time, clip->length);
    Show(isOver ? clip->length : time);
    if (isOver) playing = {};
    bool isFirst = !begun;
    begun = true;
    MakeCalls(*clip, {.before = before, .now = time, .isFirst = isFirst, .beginsAgain = beginsAgain}, node);
}

// Returns how fast a value changes at a key: 0 at the first and last key and where it turns back, otherwise a speed
// between those before and after the key.
static float SlopeAtKey(const std::vector<Clip::Key>& keys, std::size_t i) {
    if (i == 0 || i + 1 == keys.size()) return 0;
    auto slope = [&](std::size_t from) {
        float lasts = keys[from + 1].time - keys[from].time;
        return lasts > 0 ? (keys[from + 1].value - keys[from].value) / lasts : 0;
    };
    float before = slope(i - 1), behind = slope(i);
    return before * behind > 0 ? 2 * before * behind / (before + behind) : 0;
}

// Returns the value between the key `i`, the last one that was reached, and the next one. The curve goes through both
// keys and has the right slope at each of them.
static float ValueAt(const std::vector<Clip::Key>& keys, std::size_t i, float now) {
    float value = keys[i].value;
    if (i + 1 == keys.size() || now <= keys[i].time) return value;
    float lasts = keys[i + 1].time - keys[i].time, f = (now - keys[i].time) / lasts;
    value += (keys[i + 1].value - value) * f * f * (3 - 2 * f) +
             lasts * f * (1 - f) * (SlopeAtKey(keys, i) * (1 - f) - SlopeAtKey(keys, i + 1) * f);
    return value;
}

static void PlayMotion(const Node& target, const Clip::Key& key) {
    auto figure = target.Get<SkeletonAnimation>();
    if (!figure || figure->IsPlaying(key.motion)) return;
    figure->loop = key.loop;
    figure->SetAnimationName(key.motion);
}

static void SetAlpha(const Node& target, float alpha) {
    if (auto group = target.Get<CanvasGroup>())
        group->alpha = alpha;
    else if (auto seen = target.Get<Renderer>())
        seen->color.a = alpha;
}

// `what` is the word in a template, such as "x" or "turn".
static void SetValue(Node& target, std::string_view what, float value) {
    Vec3 at = target.LocalPosition(), scale = target.LocalScale();
    if (what == "x") return target.SetLocalPosition({value, at.y, at.z});
    if (what == "y") return target.SetLocalPosition({at.x, value, at.z});
    if (what == "z") return target.SetLocalPosition({at.x, at.y, value});
    if (what == "turn") return target.SetLocalRotation({0, 0, value});
    if (what == "scale") return target.SetLocalScale({value, value, scale.z});
    if (what == "sx") return target.SetLocalScale({value, scale.y, scale.z});
    if (what == "sy") return target.SetLocalScale({scale.x, value, scale.z});
    if (what == "alpha") SetAlpha(target, value);
}

void ClipPlayer::Show(float now) {
    for (auto& track : playing.clip->tracks) {
        Ref<Node> target = track.path.empty() ? node : node->Find(track.path);
        if (!target || track.keys.empty()) continue;
        std::size_t i = 0;  // the last key that the clip has reached
        while (i + 1 < track.keys.size() && track.keys[i + 1].time <= now) i++;
        if (track.what == "plays")
            PlayMotion(*target, track.keys[i]);
        else
            SetValue(*target, track.what, ValueAt(track.keys, i, now));
    }
}

void SpriteSequence::OnFrame() {
    if (sprites.empty() || (Ended() && !hideAtEnd)) return;
    Sprite sprite;  // stays empty at the end, which hides it
    if (!Ended()) {
        sprite = Sprites::Find(sprites[index]);
        index++;
    }
    if (loop) index %= sprites.Count();
    if (auto seen = node->Get<SpriteRenderer>())
        seen->sprite = sprite;
    else if (auto image = node->Get<Image>())
        image->sprite = sprite;
}

void CameraShake::Shake(float howMuch, float seconds) {
    strength = howMuch;
    left = whole = seconds;
}
void CameraShake::OnLateFrame() {
    if (left <= 0 && moved == Vec3()) return;
    node->SetLocalPosition(node->LocalPosition() - moved);
    left -= Time::delta;
    float reach = left > 0 && whole > 0 ? strength * left / whole : 0;  // gets smaller with the time that is left
    float angle = left * 70;                                            // about eleven times to and fro in a second
    moved = {reach * std::sin(angle), reach * std::cos(angle * 1.3f), 0};
    node->SetLocalPosition(node->LocalPosition() + moved);
}

}  // namespace engine
