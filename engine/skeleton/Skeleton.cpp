#include "engine/skeleton/Skeleton.h"

#include "engine/data/Json.h"
#include "engine/draw/Corner.h"

namespace engine {

static constexpr float radiansPerDegree = 0.017453293f;

void Attachment::UpdateEdges() {
    float s = std::sin(turn * radiansPerDegree);
    float c = std::cos(turn * radiansPerDegree);
    float w = size.x / 2;
    float h = size.y / 2;
    Vec2 corner[] = {{-w, -h}, {w, -h}, {w, h}, {-w, h}};
    for (int i = 0; i < 4; i++)
        edge[i] = {at.x + corner[i].x * c - corner[i].y * s, at.y + corner[i].x * s + corner[i].y * c};
}

AttachmentRef Skin::Find(int slot, std::string_view name) const {
    std::size_t count = attachments.size(), index = last;  // figures mostly ask for the same one again
    for (std::size_t i = 0; i < count; i++, index++) {
        if (index >= count) index = 0;
        auto& [ownSlot, attachment] = attachments[index];
        if (ownSlot != slot || attachment->name != name) continue;
        last = index;
        return attachment;
    }
    return nullptr;
}
void Skin::Set(int slot, AttachmentRef attachment) {
    for (auto& [ownSlot, known] : attachments)
        if (ownSlot == slot && known->name == attachment->name) {
            known = std::move(attachment);
            return;
        }
    attachments.emplace_back(slot, std::move(attachment));
}

void Animation::AddTrack(int bone, What what, std::vector<Key> added) {
    tracks.push_back({std::uint16_t(bone), what, std::uint16_t(keys.size()), std::uint16_t(added.size())});
    keys.insert(keys.end(), added.begin(), added.end());
}

void Animation::StretchTo(float seconds) {
    float factor = length > 0 ? seconds / length : 1;
    length = seconds;
    for (auto& key : keys) key.time *= factor;
    for (auto& slot : slots) {
        for (auto& key : slot.alpha) key.time *= factor;
        for (auto& [time, attachment] : slot.attachments) time *= factor;
    }
    for (auto& event : events) event.time *= factor;
}

template <class T>
static int FindIndexByName(const std::vector<T>& list, std::string_view name) {
    for (std::size_t i = 0; i < list.size(); i++)
        if (list[i].name == name) return int(i);
    return -1;
}
int SkeletonData::FindBone(std::string_view wanted) const { return FindIndexByName(bones, wanted); }
int SkeletonData::FindSlot(std::string_view wanted) const { return FindIndexByName(slots, wanted); }
const Skin* SkeletonData::FindSkin(std::string_view wanted) const {
    int found = FindIndexByName(skins, wanted);
    return found < 0 ? nullptr : &skins[std::size_t(found)];
}

const Animation* SkeletonData::FindAnimation(std::string_view wanted) const {
    if (wanted.empty()) return nullptr;
    for (auto& [name, animation] : animations)
        if (name == wanted) return animation.get();
    // An animation that does not exist is remembered as null.
    auto generated = generateAnimation ? generateAnimation(*this, wanted) : nullptr;
    animations.emplace_back(std::string(wanted), std::move(generated));
    return animations.back().second.get();
}
float SkeletonData::Duration(std::string_view wanted) const {
    const Animation* found = FindAnimation(wanted);
    return found ? found->length : 0;
}
void SkeletonData::Add(Animation animation) {
    std::erase_if(animations, [&](auto& entry) { return entry.first == animation.name; });
    std::string key = animation.name;
    animations.emplace_back(std::move(key), std::make_unique<Animation>(std::move(animation)));
}

// --- Reading a skeleton file

static float NumberOr(const JSONNode& node, const char* key, float otherwise) {
    return node.HasKey(key) ? node[key].AsFloat() : otherwise;
}

static SkeletonData::Bone ReadBone(const JSONNode& node, const SkeletonData& data) {
    SkeletonData::Bone bone{node["name"].AsText()};
    std::string parent = node["parent"].AsText();
    if (!parent.empty()) {
        bone.parent = data.FindBone(parent);
        if (bone.parent < 0) Fail("the bone " + bone.name + " hangs on " + parent + ", which does not come before it");
    }
    bone.x = NumberOr(node, "x", 0) * data.scale;
    bone.y = NumberOr(node, "y", 0) * data.scale;
    bone.turn = NumberOr(node, "turn", 0);
    bone.sx = NumberOr(node, "sx", 1);
    bone.sy = NumberOr(node, "sy", 1);
    return bone;
}

static SkeletonData::Slot ReadSlot(const JSONNode& node, const SkeletonData& data) {
    SkeletonData::Slot slot{node["name"].AsText(), data.FindBone(node["bone"].AsText()), node["attachment"].AsText()};
    if (slot.bone < 0) Fail("the slot " + slot.name + " is on no bone");
    return slot;
}

static void ReadMesh(const JSONNode& node, float scale, Attachment& to) {
    JSONNode points = node["points"], uvs = node["uvs"], corners = node["corners"];
    for (int i = 0; i + 1 < points.Count(); i += 2) {
        to.points.push_back(Vec2{points[i].AsFloat(), points[i + 1].AsFloat()} * scale);
        to.uvs.push_back({uvs[i].AsFloat(), uvs[i + 1].AsFloat()});
    }
    for (int i = 0; i < corners.Count(); i++) {
        int corner = corners[i].AsInt();
        if (corner < 0 || corner >= int(to.points.size()))
            Fail("the mesh " + to.name + " has a corner without a point");
        to.corners.push_back(std::uint16_t(corner));
    }
}

using FindSprite = std::function<Sprite(const std::string&)>;

static AttachmentRef ReadAttachment(std::string_view name, const JSONNode& node, const FindSprite& findSprite,
                                    float scale) {
    auto attachment = std::make_shared<Attachment>();
    attachment->name = name;
    std::string path = node["path"].AsText();
    attachment->sprite = findSprite(path.empty() ? attachment->name : path);
    Vec2 natural = attachment->sprite ? attachment->sprite->size : Vec2{10, 10};
    attachment->at = {NumberOr(node, "x", 0) * scale, NumberOr(node, "y", 0) * scale};
    attachment->size = {NumberOr(node, "w", natural.x) * scale, NumberOr(node, "h", natural.y) * scale};
    attachment->turn = NumberOr(node, "turn", 0);
    ReadMesh(node, scale, *attachment);
    attachment->UpdateEdges();
    return attachment;
}

static void ReadSkin(const std::string& name, const JSONNode& node, const FindSprite& findSprite, SkeletonData& data) {
    int index = FindIndexByName(data.skins, name);
    if (index < 0) data.skins.push_back({name, {}});
    Skin& skin = index < 0 ? data.skins.back() : data.skins[std::size_t(index)];
    for (int i = 0; i < node.Count(); i++) {
        int slot = data.FindSlot(node.Key(i));
        if (slot < 0) Fail("the skin " + name + " dresses a slot that is not there");
        JSONNode attachments = node[i];
        for (int j = 0; j < attachments.Count(); j++)
            skin.Set(slot, ReadAttachment(attachments.Key(j), attachments[j], findSprite, data.scale));
    }
}

static std::vector<Animation::Key> ReadKeys(const JSONNode& list) {
    std::vector<Animation::Key> keys;
    for (int i = 0; i < list.Count(); i++) keys.push_back({list[i][0].AsFloat(), list[i][1].AsFloat()});
    return keys;
}

static void ReadBoneTracks(const JSONNode& node, int bone, float scale, Animation& to) {
    static constexpr struct {
        const char* key;
        Animation::What what;
        bool isLength;
    } kinds[] = {{"turn", Animation::Turn, false},
                 {"x", Animation::X, true},
                 {"y", Animation::Y, true},
                 {"sx", Animation::ScaleX, false},
                 {"sy", Animation::ScaleY, false}};
    for (auto& kind : kinds) {
        auto keys = ReadKeys(node[kind.key]);
        if (keys.empty()) continue;
        if (kind.isLength)
            for (auto& key : keys) key.value *= scale;
        to.AddTrack(bone, kind.what, std::move(keys));
    }
}

static Animation::SlotTrack ReadSlotTrack(std::string_view slotName, const JSONNode& node, const SkeletonData& data) {
    Animation::SlotTrack track{data.FindSlot(slotName), {}, ReadKeys(node["alpha"])};
    JSONNode attachments = node["attachment"];
    for (int i = 0; i < attachments.Count(); i++)
        track.attachments.emplace_back(attachments[i][0].AsFloat(), attachments[i][1].AsText());
    return track;
}

static Animation ReadAnimation(std::string_view name, const JSONNode& node, const SkeletonData& data) {
    Animation animation{std::string(name), node["length"].AsFloat()};
    JSONNode bones = node["bones"], slots = node["slots"], events = node["events"];
    for (int i = 0; i < bones.Count(); i++) {
        int bone = data.FindBone(bones.Key(i));
        if (bone < 0) Fail("the animation " + animation.name + " moves a bone that is not there");
        ReadBoneTracks(bones[i], bone, data.scale, animation);
    }
    for (int i = 0; i < slots.Count(); i++) {
        Animation::SlotTrack track = ReadSlotTrack(slots.Key(i), slots[i], data);
        if (track.slot < 0) Fail("the animation " + animation.name + " changes a slot that is not there");
        animation.slots.push_back(std::move(track));
    }
    for (int i = 0; i < events.Count(); i++)
        animation.events.push_back({events[i][0].AsFloat(), events[i][1].AsText(), events[i][2].AsText()});
    return animation;
}

std::shared_ptr<SkeletonData> SkeletonData::Parse(std::string_view json, const FindSprite& findSprite, float scale) {
    auto data = std::make_shared<SkeletonData>();
    JSONNode top = JSONNode::Parse(json);
    JSONNode bones = top["bones"];
    JSONNode slots = top["slots"];
    JSONNode skins = top["skins"];
    JSONNode animations = top["animations"];
    data->scale = scale;
    data->defaultCrossFadeSeconds = NumberOr(top, "mix", 0);
    if (bones.Count() == 0 || bones.Count() > 1000) Fail("the skeleton has no bones");
    for (int i = 0; i < bones.Count(); i++) data->bones.push_back(ReadBone(bones[i], *data));
    for (int i = 0; i < slots.Count(); i++) data->slots.push_back(ReadSlot(slots[i], *data));
    data->skins.push_back({"default", {}});
    for (int i = 0; i < skins.Count(); i++) ReadSkin(std::string(skins.Key(i)), skins[i], findSprite, *data);
    for (int i = 0; i < animations.Count(); i++) data->Add(ReadAnimation(animations.Key(i), animations[i], *data));
    return data;
}

// --- SkeletonState: the looks, animations and pose of one figure

SkeletonState::SkeletonState(std::shared_ptr<const SkeletonData> from) : data(std::move(from)) {
    world.resize(data->bones.size());
    // The first figure fills these lists, because the data is complete by then.
    if (data->rest.empty())
        for (auto& bone : data->bones) {
            data->rest.push_back({bone.x, bone.y, bone.turn, bone.sx, bone.sy});
            data->parents.push_back(bone.parent);
        }
    for (auto& slot : data->slots) shown.push_back({nullptr, slot.bone});
    ResetAttachments();
}

void SkeletonState::ResetAttachments() {
    for (std::size_t i = 0; i < shown.size(); i++) {
        SetAttachment(int(i), data->slots[i].attachment);
        shown[i].alpha = 1;
    }
    isPoseCurrent = false;
}

void SkeletonState::SetAttachment(int slot, std::string_view name) {
    AttachmentRef found = skin.Find(slot, name);
    if (!found && !data->skins.empty()) found = data->skins[0].Find(slot, name);
    SetAttachment(slot, std::move(found));
    isPoseCurrent = false;
}

void SkeletonState::SetSkin(std::string_view name) {
    if (const Skin* found = data->FindSkin(name)) SetSkin(*found);
}
void SkeletonState::SetSkin(Skin next, bool attach) {
    skin = std::move(next);
    // The new skin may have attachments that the old one lacked, so animations must set theirs again.
    for (auto& slot : shown) slot.animatedAttachmentName = nullptr;
    isPoseCurrent = false;
    if (attach) ResetAttachments();
}

void SkeletonState::SetSlotSprite(int slot, Sprite sprite) {
    if (slot < 0 || slot >= int(shown.size()) || !shown[std::size_t(slot)].attachment) return;
    auto own = std::make_shared<Attachment>(*shown[std::size_t(slot)].attachment);
    own->sprite = sprite;
    if (sprite && own->points.empty()) {
        own->size = sprite->size;
        own->UpdateEdges();
    }
    skin.Set(slot, own);
    SetAttachment(slot, std::move(own));
}

void SkeletonState::Set(int index, std::string_view name, bool loop, float mixSeconds) {
    constexpr int lastTrack = 31;
    if (index < 0 || index > lastTrack) return;
    if (std::size_t(index) >= tracks.size()) tracks.resize(std::size_t(index) + 1);
    Track& track = tracks[std::size_t(index)];
    const Animation* next = data->FindAnimation(name);
    if (mixSeconds < 0) mixSeconds = data->defaultCrossFadeSeconds;  // the caller has named none
    track.before = mixSeconds > 0 ? track.animation : nullptr;       // fades out while the next one fades in
    track.beforeLoops = track.loop;
    track.previousAnimationTime = track.time;
    track.animation = next;
    track.loop = loop;
    track.complete = false;
    track.time = 0;
    track.crossFadeElapsedSeconds = 0;
    track.mix = mixSeconds;
    track.lastKeyIndexByTrack.assign(next ? next->tracks.size() : 0, 0);
    isPoseCurrent = false;
}
void SkeletonState::FadeOutTrack(int track, float mixSeconds) { Set(track, "", false, mixSeconds); }
void SkeletonState::ClearTracks() {
    tracks.clear();
    isPoseCurrent = false;
}

// The part of an animation that one frame plays.
struct PlayedTime {
    float from, to;  // `to` may lie behind the animation's end
    float length;
    bool loops;

    bool ReachesEnd() const { return to >= length; }
    bool WasOver() const { return !loops && from >= length && from != 0; }
    float NewTime() const { return ReachesEnd() && loops && length > 0 ? std::fmod(to, length) : to; }
    bool Has(const SkeletonEvent& event) const {
        if (event.time >= from && event.time < to) return true;
        if (!ReachesEnd()) return false;
        return loops ? event.time < NewTime() : event.time == length;  // a loop has begun again
    }
};

// Calls the figure's listeners. If one of them starts another animation on the track, the rest of this one is not
// reported.
static void Report(SkeletonState& figure, int trackIndex, const Animation& animation, const PlayedTime& played,
                   bool isNewEnd) {
    auto stillPlays = [&] {
        auto* track = figure.Current(trackIndex);
        return track && track->animation == &animation;
    };
    if (figure.onEvent && !played.WasOver())
        for (auto& event : animation.events) {
            if (played.Has(event)) figure.onEvent(event);
            if (!stillPlays()) return;
        }
    if (isNewEnd && figure.onAnimationEnd && stillPlays()) figure.onAnimationEnd(animation);
}

void SkeletonState::Advance(float seconds) {
    seconds *= timeScale;
    if (seconds == 0) return;
    for (std::size_t i = 0; i < tracks.size(); i++) {  // not a range: listeners may add tracks
        Track& track = tracks[i];
        bool isOver = !track.animation || (track.complete && !track.loop);
        isPoseCurrent = isPoseCurrent && isOver && !track.before;  // an animation that is over keeps its last pose
        track.crossFadeElapsedSeconds += seconds;
        track.previousAnimationTime += seconds;
        if (track.crossFadeElapsedSeconds >= track.mix) track.before = nullptr;
        const Animation* animation = track.animation;
        if (!animation) continue;
        PlayedTime played{track.time, track.time + seconds, animation->length, track.loop};
        bool isNewEnd = played.ReachesEnd() && (track.loop || !track.complete);  // a loop ends in each round
        track.time = played.NewTime();
        if (played.ReachesEnd()) track.complete = true;
        Report(*this, int(i), *animation, played, isNewEnd);
    }
}

// Returns the value between the keys around this time. `keyIndex` is where the search begins, and then the key found.
static float ValueAt(const Animation::Key* keys, int count, float time, std::uint16_t& keyIndex) {
    if (keys[keyIndex].time > time) keyIndex = 0;  // the animation has begun again
    while (keyIndex + 1 < count && keys[keyIndex + 1].time <= time) keyIndex++;
    const Animation::Key& key = keys[keyIndex];
    bool isOutsideKeys = keyIndex + 1 >= count || time <= key.time;
    if (isOutsideKeys) return key.value;
    const Animation::Key& next = keys[keyIndex + 1];
    return key.value + (next.value - key.value) * (time - key.time) / (next.time - key.time);
}

// Moves a bone towards the place that a key gives it, relative to the pose at rest.
static void MoveBone(auto& bone, const auto& rest, Animation::What what, float value, float weight) {
    auto approach = [weight](float& current, float wanted) { current += (wanted - current) * weight; };
    switch (what) {
        case Animation::Turn:
            return approach(bone.turn, rest.turn + value);
        case Animation::X:
            return approach(bone.x, rest.x + value);
        case Animation::Y:
            return approach(bone.y, rest.y + value);
        case Animation::ScaleX:
            return approach(bone.sx, rest.sx * value);
        case Animation::ScaleY:
            return approach(bone.sy, rest.sy * value);
    }
}

void SkeletonState::Apply(std::vector<SkeletonData::BoneRestPose>& local, Track& track, const Animation& animation,
                          float time, float weight) {
    if (animation.length > 0) time = std::min(time, animation.length);
    bool isFadingOut = &animation != track.animation;  // then no keys are remembered
    for (std::size_t i = 0; i < animation.tracks.size(); i++) {
        const Animation::Track& keys = animation.tracks[i];
        std::uint16_t firstKey = 0;
        std::uint16_t& keyIndex = isFadingOut ? firstKey : track.lastKeyIndexByTrack[i];
        float value = ValueAt(animation.keys.data() + keys.first, keys.count, time, keyIndex);
        MoveBone(local[keys.bone], data->rest[keys.bone], keys.what, value, weight);
    }
    bool isStronger = weight >= .5f;
    if (!isStronger) return;  // pictures cannot fade into each other: the stronger animation chooses them
    for (auto& slot : animation.slots) ShowAnimatedSlot(slot, time);
}

// Returns the opacity at this time, or `before` if the first key comes later.
static float OpacityAt(const std::vector<Animation::Key>& keys, float time, float before) {
    std::size_t next = 0;  // the first key after this time
    for (std::size_t i = 0; i < keys.size(); i++)
        if (keys[i].time <= time) next = i + 1;
    if (next == 0) return before;
    const Animation::Key& key = keys[next - 1];
    if (next == keys.size()) return key.value;
    return key.value + (keys[next].value - key.value) * Clamp01((time - key.time) / (keys[next].time - key.time));
}

void SkeletonState::ShowAnimatedSlot(const Animation::SlotTrack& track, float time) {
    Shown& slot = shown[std::size_t(track.slot)];
    const std::string* name = nullptr;  // null: nothing is to change yet
    for (auto& [when, attachment] : track.attachments)
        if (when <= time) name = &attachment;
    // What code has set since then stays until the animation shows something else.
    bool isNewlyShown = name && name != slot.animatedAttachmentName;
    if (isNewlyShown) {
        std::string_view current = slot.attachment ? std::string_view(slot.attachment->name) : "";
        if (current != *name) SetAttachment(track.slot, *name);
        slot.animatedAttachmentName = name;
    }
    slot.alpha = OpacityAt(track.alpha, time, slot.alpha);
}

// The time of the animation that fades out. It goes on playing meanwhile.
static float PreviousTime(const SkeletonState::Track& track) {
    float time = track.previousAnimationTime, length = track.before->length;
    return track.beforeLoops && length > 0 && time > length ? std::fmod(time, length) : time;
}

// How a bone lies in the one that it hangs on.
static Flat BoneInParent(const auto& pose) {
    float sine = 0, cosine = 1;
    if (pose.turn != 0) {  // most bones are not turned
        sine = std::sin(pose.turn * radiansPerDegree);
        cosine = std::cos(pose.turn * radiansPerDegree);
    }
    return {cosine * pose.sx, sine * pose.sx, -sine * pose.sy, cosine * pose.sy, pose.x, pose.y};
}

void SkeletonState::UpdatePose() {
    if (isPoseCurrent) return;
    static std::vector<SkeletonData::BoneRestPose> local;  // shared by all figures, because each fills it anew
    local = data->rest;
    for (auto& track : tracks) {
        float fadedIn = track.mix > 0 && track.before ? Clamp01(track.crossFadeElapsedSeconds / track.mix) : 1;
        // The new animation covers the old one more and more. Without a new one, the old one itself fades out.
        float weightBefore = track.animation ? 1 : 1 - fadedIn;
        if (track.before) Apply(local, track, *track.before, PreviousTime(track), weightBefore);
        if (track.animation) Apply(local, track, *track.animation, track.time, fadedIn);
    }
    const int* parents = data->parents.data();
    for (std::size_t i = 0; i < local.size(); i++) {  // parents come before their children
        Flat inParent = BoneInParent(local[i]);
        world[i] = parents[i] < 0 ? inParent : world[std::size_t(parents[i])] * inParent;
    }
    isPoseCurrent = true;
}

const Flat& SkeletonState::BoneTransform(int bone) {
    UpdatePose();
    return world.at(std::size_t(bone));
}

Box SkeletonState::PictureEdges(std::string_view without) {
    Box box;
    for (int slot = 0; slot < int(data->slots.size()); slot++) {
        auto part = GetAttachment(slot);
        if (!part || data->slots[std::size_t(slot)].name.find(without) != std::string::npos) continue;
        const Flat& bone = BoneTransform(data->slots[std::size_t(slot)].bone);
        for (Vec2 corner : part->edge) {
            Vec2 at = bone * corner;
            box = {std::min(box.left, at.x), std::min(box.bottom, at.y), std::max(box.right, at.x),
                   std::max(box.top, at.y)};
        }
    }
    return box;
}

static void DrawMesh(Painter& painter, const Flat& place, const Attachment& part, const SpriteInfo& sprite,
                     std::uint32_t color) {
    const Box& uv = sprite.uv;
    std::vector<Vec2> uvs;
    for (Vec2 at : part.uvs) uvs.push_back({uv.left + uv.Width() * at.x, uv.top + (uv.bottom - uv.top) * at.y});
    painter.Triangles(place, sprite.page, part.points, uvs, part.corners, color);
}

static void DrawPicture(Painter& painter, const Flat& toPixels, const Attachment& part, const SpriteInfo& sprite,
                        std::uint32_t color) {
    const Box& uv = sprite.uv;
    CornerTransform in(toPixels);
    Painter::Vertex* to = painter.AddQuads(sprite.page);
    // The picture is a parallelogram, so three of its corners give the fourth.
    Corner lowerLeft = in.At(part.edge[0], uv.left, uv.bottom);
    Corner lowerRight = in.At(part.edge[1], uv.right, uv.bottom);
    Corner upperLeft = in.At(part.edge[3], uv.left, uv.top);
    Put(to[0], lowerLeft, color);
    Put(to[1], lowerRight, color);
    Put(to[2], lowerRight + upperLeft - lowerLeft, color);
    Put(to[3], upperLeft, color);
}

void SkeletonState::Draw(Painter& painter, const Flat& place, Color color) {
    if (painter.IsFullyClipped()) return;
    UpdatePose();
    Flat figureToPixels = painter.View() * place;
    std::uint32_t usualColor = painter.PackColorWithOpacity(color);
    for (const Shown& slot : shown) {
        const Attachment* part = slot.attachment.get();
        if (!part || !part->sprite || slot.alpha <= 0) continue;
        const SpriteInfo& sprite = *part->sprite.operator->();
        if (sprite.page < 0) Pages::See(sprite);  // draws its picture, which was never shown before
        bool hasOwnColor = slot.alpha < 1 || std::memcmp(&slot.color, &White, sizeof White);
        std::uint32_t packed = hasOwnColor ? painter.PackColorWithOpacity(slot.ColorIn(color)) : usualColor;
        const Flat& bone = world[std::size_t(slot.bone)];
        bool isMesh = !part->points.empty();
        if (isMesh)
            DrawMesh(painter, place * bone, *part, sprite, packed);
        else
            DrawPicture(painter, figureToPixels * bone, *part, sprite, packed);
    }
}

}  // namespace engine
