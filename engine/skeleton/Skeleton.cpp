#include "engine/skeleton/Skeleton.h"

#include "engine/data/Json.h"
#include "engine/draw/Corner.h"

namespace engine {

static constexpr float radiansPerDegree = 0.017453293f;

void Attachment::UpdateEdges() {
    float s = std::sin(turn * radiansPerDegree), c = std::cos(turn * radiansPerDegree), w = size.x / 2, h = size.y / 2;
    Vec2 corner[] = {{-w, -h}, {w, -h}, {w, h}, {-w, h}};
    for (int i = 0; i < 4; i++)
        edge[i] = {at.x + corner[i].x * c - corner[i].y * s, at.y + corner[i].x * s + corner[i].y * c};
}

AttachmentRef Skin::Find(int slot, std::string_view wanted) const {
    std::size_t count = attachments.size(), at = last;
    for (std::size_t i = 0; i < count; i++, at++) {
        if (at >= count) at = 0;
        auto& [place, attachment] = attachments[at];
        if (place == slot && attachment->name == wanted) return last = at, attachment;
    }
    return nullptr;
}
void Skin::Set(int slot, AttachmentRef attachment) {
    for (auto& [place, old] : attachments)
        if (place == slot && old->name == attachment->name) return void(old = std::move(attachment));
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
    animations.emplace_back(std::string(wanted),
                            // An animation that does not exist is remembered as null.
                            generateAnimation ? generateAnimation(*this, wanted) : nullptr);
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

static std::vector<Animation::Key> ReadKeys(const JSONNode& list) {
    std::vector<Animation::Key> keys;
    for (int i = 0; i < list.Count(); i++) keys.push_back({list[i][0].AsFloat(), list[i][1].AsFloat()});
    return keys;
}

std::shared_ptr<SkeletonData> SkeletonData::Parse(std::string_view json,
                                                  const std::function<Sprite(const std::string&)>& region,
                                                  float scale) {
    auto data = std::make_shared<SkeletonData>();
    JSONNode top = JSONNode::Parse(json), bones = top["bones"], slots = top["slots"], skins = top["skins"],
             animations = top["animations"];
    auto number = [](const JSONNode& node, const char* key, float otherwise) {
        return node.HasKey(key) ? node[key].AsFloat() : otherwise;
    };
    data->scale = scale;
    data->defaultCrossFadeSeconds = number(top, "mix", 0);
    if (bones.Count() == 0 || bones.Count() > 1000) Fail("the skeleton has no bones");
    for (int i = 0; i < bones.Count(); i++) {
        JSONNode bone = bones[i];
        Bone made{bone["name"].AsText()};
        if (std::string parent = bone["parent"].AsText(); !parent.empty()) {
            made.parent = data->FindBone(parent);
            if (made.parent < 0)
                Fail("the bone " + made.name + " hangs on " + parent + ", which does not come before it");
        }
        made.x = number(bone, "x", 0) * scale, made.y = number(bone, "y", 0) * scale,
        made.turn = number(bone, "turn", 0);
        made.sx = number(bone, "sx", 1), made.sy = number(bone, "sy", 1);
        data->bones.push_back(std::move(made));
    }
    for (int i = 0; i < slots.Count(); i++) {
        Slot slot{slots[i]["name"].AsText(), data->FindBone(slots[i]["bone"].AsText()),
                  slots[i]["attachment"].AsText()};
        if (slot.bone < 0) Fail("the slot " + slot.name + " is on no bone");
        data->slots.push_back(std::move(slot));
    }
    data->skins.push_back({"default", {}});
    for (int i = 0; i < skins.Count(); i++) {
        std::string name(skins.Key(i));
        int index = FindIndexByName(data->skins, name);
        if (index < 0) index = int(data->skins.size()), data->skins.push_back({name, {}});
        for (int j = 0; j < skins[i].Count(); j++) {
            int slot = data->FindSlot(skins[i].Key(j));
            if (slot < 0) Fail("the skin " + name + " dresses a slot that is not there");
            for (int k = 0; k < skins[i][j].Count(); k++) {
                JSONNode node = skins[i][j][k];
                Attachment made;
                made.name = skins[i][j].Key(k);
                std::string path = node["path"].AsText();
                made.sprite = region(path.empty() ? made.name : path);
                Vec2 natural = made.sprite ? made.sprite->size : Vec2{10, 10};
                made.at = {number(node, "x", 0) * scale, number(node, "y", 0) * scale};
                made.size = {number(node, "w", natural.x) * scale, number(node, "h", natural.y) * scale};
                made.turn = number(node, "turn", 0);
                JSONNode points = node["points"], uvs = node["uvs"], corners = node["corners"];
                for (int p = 0; p + 1 < points.Count(); p += 2) {
                    made.points.push_back(Vec2{points[p].AsFloat(), points[p + 1].AsFloat()} * scale);
                    made.uvs.push_back({uvs[p].AsFloat(), uvs[p + 1].AsFloat()});
                }
                for (int p = 0; p < corners.Count(); p++) {
                    int corner = corners[p].AsInt();
                    if (corner < 0 || corner >= int(made.points.size()))
                        Fail("the mesh " + made.name + " has a corner without a point");
                    made.corners.push_back(std::uint16_t(corner));
                }
                made.UpdateEdges();
                data->skins[std::size_t(index)].Set(slot, std::make_shared<Attachment>(std::move(made)));
            }
        }
    }
    static constexpr std::pair<const char*, Animation::What> kinds[] = {{"turn", Animation::Turn},
                                                                        {"x", Animation::X},
                                                                        {"y", Animation::Y},
                                                                        {"sx", Animation::ScaleX},
                                                                        {"sy", Animation::ScaleY}};
    for (int i = 0; i < animations.Count(); i++) {
        JSONNode node = animations[i];
        Animation made{std::string(animations.Key(i)), node["length"].AsFloat()};
        for (int j = 0; j < node["bones"].Count(); j++) {
            int bone = data->FindBone(node["bones"].Key(j));
            if (bone < 0) Fail("the animation " + made.name + " moves a bone that is not there");
            for (auto& [key, what] : kinds) {
                auto keys = ReadKeys(node["bones"][j][key]);
                bool place = what == Animation::X || what == Animation::Y;
                for (auto& one : keys) one.value *= place ? scale : 1;
                if (!keys.empty()) made.AddTrack(bone, what, std::move(keys));
            }
        }
        for (int j = 0; j < node["slots"].Count(); j++) {
            JSONNode slot = node["slots"][j];
            Animation::SlotTrack track{data->FindSlot(node["slots"].Key(j)), {}, ReadKeys(slot["alpha"])};
            if (track.slot < 0) Fail("the animation " + made.name + " changes a slot that is not there");
            for (int k = 0; k < slot["attachment"].Count(); k++)
                track.attachments.emplace_back(slot["attachment"][k][0].AsFloat(), slot["attachment"][k][1].AsText());
            made.slots.push_back(std::move(track));
        }
        for (int j = 0; j < node["events"].Count(); j++)
            made.events.push_back(
                {node["events"][j][0].AsFloat(), node["events"][j][1].AsText(), node["events"][j][2].AsText()});
        data->Add(std::move(made));
    }
    return data;
}

// --- SkeletonState: the looks, animations and pose of one figure

SkeletonState::SkeletonState(std::shared_ptr<const SkeletonData> from) : data(std::move(from)) {
    world.resize(data->bones.size());
    // The first figure fills these lists, because the data is complete by then.
    if (data->rest.empty())
        for (auto& bone : data->bones)
            data->rest.push_back({bone.x, bone.y, bone.turn, bone.sx, bone.sy}), data->parents.push_back(bone.parent);
    for (auto& slot : data->slots) shown.push_back({nullptr, slot.bone});
    ResetAttachments();
}

void SkeletonState::ResetAttachments() {
    for (std::size_t i = 0; i < shown.size(); i++) SetAttachment(int(i), data->slots[i].attachment), shown[i].alpha = 1;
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
    if (sprite && own->points.empty()) own->size = sprite->size, own->UpdateEdges();
    skin.Set(slot, own);
    SetAttachment(slot, std::move(own));
}

void SkeletonState::Set(int index, std::string_view name, bool loop, float mixSeconds) {
    if (index < 0 || index > 31) return;
    if (std::size_t(index) >= tracks.size()) tracks.resize(std::size_t(index) + 1);
    Track& track = tracks[std::size_t(index)];
    const Animation* next = data->FindAnimation(name);
    if (mixSeconds < 0) mixSeconds = data->defaultCrossFadeSeconds;
    track.before = mixSeconds > 0 ? track.animation : nullptr, track.beforeLoops = track.loop;
    track.previousAnimationTime = track.time;
    track.animation = next, track.loop = loop, track.complete = false, track.time = 0,
    track.crossFadeElapsedSeconds = 0, track.mix = mixSeconds;
    track.lastKeyIndexByTrack.assign(next ? next->tracks.size() : 0, 0);
    isPoseCurrent = false;
}
void SkeletonState::FadeOutTrack(int track, float mixSeconds) { Set(track, "", false, mixSeconds); }
void SkeletonState::ClearTracks() {
    tracks.clear();
    isPoseCurrent = false;
}

void SkeletonState::Advance(float seconds) {
    seconds *= timeScale;
    if (seconds == 0) return;
    for (std::size_t i = 0; i < tracks.size(); i++) {
        Track& track = tracks[i];
        bool isOver = !track.animation || (track.complete && !track.loop);
        isPoseCurrent = isPoseCurrent && isOver && !track.before;  // an animation that is over keeps its last pose
        track.crossFadeElapsedSeconds += seconds, track.previousAnimationTime += seconds;
        if (track.crossFadeElapsedSeconds >= track.mix) track.before = nullptr;
        const Animation* animation = track.animation;
        if (!animation) continue;
        float before = track.time, now = before + seconds, length = animation->length;
        track.time = now;
        bool through = now >= length, ends = through && (track.loop || !track.complete);
        if (through) {
            track.complete = true;
            if (track.loop && length > 0) track.time = std::fmod(now, length);
        }
        auto plays = [&] {
            return i < tracks.size() && tracks[i].animation == animation;
        };  // false if a listener has started another animation
        bool loops = track.loop;
        float rest = track.time;
        if (onEvent && (loops || before < length || before == 0))
            for (auto& event : animation->events) {
                bool due = event.time >= before && event.time < now;
                if (through && loops) due |= event.time < rest;
                if (through && !loops && event.time == length) due = true;
                if (due) onEvent(event);
                if (!plays()) break;
            }
        if (ends && onAnimationEnd && plays()) onAnimationEnd(*animation);
    }
}

void SkeletonState::Apply(std::vector<SkeletonData::BoneRestPose>& local, Track& track, const Animation& animation,
                          float time, float weight) {
    if (animation.length > 0) time = std::min(time, animation.length);
    bool remember = &animation == track.animation;
    for (std::size_t i = 0; i < animation.tracks.size(); i++) {
        const Animation::Track& t = animation.tracks[i];
        const Animation::Key* keys = animation.keys.data() + t.first;
        std::uint16_t k = remember ? track.lastKeyIndexByTrack[i] : std::uint16_t(0);
        if (keys[k].time > time) k = 0;
        while (k + 1 < t.count && keys[k + 1].time <= time) k++;
        if (remember) track.lastKeyIndexByTrack[i] = k;
        float value = keys[k].value;
        if (k + 1 < t.count && time > keys[k].time)
            value += (keys[k + 1].value - value) * (time - keys[k].time) / (keys[k + 1].time - keys[k].time);
        SkeletonData::BoneRestPose &bone = local[t.bone], &rest = data->rest[t.bone];
        switch (t.what) {  // keys are relative to the pose at rest
            case Animation::Turn:
                bone.turn += (rest.turn + value - bone.turn) * weight;
                break;
            case Animation::X:
                bone.x += (rest.x + value - bone.x) * weight;
                break;
            case Animation::Y:
                bone.y += (rest.y + value - bone.y) * weight;
                break;
            case Animation::ScaleX:
                bone.sx += (rest.sx * value - bone.sx) * weight;
                break;
            case Animation::ScaleY:
                bone.sy += (rest.sy * value - bone.sy) * weight;
                break;
        }
    }
    if (weight < .5f) return;
    for (auto& slot : animation.slots) {
        const std::string* name = nullptr;
        for (auto& [when, attachment] : slot.attachments)
            if (when <= time) name = &attachment;
        auto& own = shown[std::size_t(slot.slot)];
        if (name && name != own.animatedAttachmentName) {
            if (!own.attachment ? !name->empty() : own.attachment->name != *name) SetAttachment(slot.slot, *name);
            own.animatedAttachmentName = name;
        }
        for (std::size_t k = 0; k < slot.alpha.size(); k++)
            if (slot.alpha[k].time <= time) {
                own.alpha = slot.alpha[k].value;
                if (k + 1 < slot.alpha.size())
                    own.alpha += (slot.alpha[k + 1].value - own.alpha) *
                                 Clamp01((time - slot.alpha[k].time) / (slot.alpha[k + 1].time - slot.alpha[k].time));
            }
    }
}

void SkeletonState::UpdatePose() {
    if (isPoseCurrent) return;
    static std::vector<SkeletonData::BoneRestPose> local;  // shared by all figures, because each fills it anew
    local = data->rest;
    for (auto& track : tracks) {
        float in = track.mix > 0 && track.before ? Clamp01(track.crossFadeElapsedSeconds / track.mix) : 1;
        if (track.before) {
            float time = track.previousAnimationTime, length = track.before->length;
            if (track.beforeLoops && length > 0 && time > length) time = std::fmod(time, length);
            Apply(local, track, *track.before, time, 1 - (track.animation ? 0 : in));
        }
        if (track.animation) Apply(local, track, *track.animation, track.time, in);
    }
    const int* parents = data->parents.data();
    for (std::size_t i = 0; i < local.size(); i++) {
        const SkeletonData::BoneRestPose& l = local[i];
        float s = 0, c = 1;
        if (l.turn != 0) s = std::sin(l.turn * radiansPerDegree), c = std::cos(l.turn * radiansPerDegree);
        Flat own{c * l.sx, s * l.sx, -s * l.sy, c * l.sy, l.x, l.y};
        world[i] = parents[i] < 0 ? own : world[std::size_t(parents[i])] * own;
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

void SkeletonState::Draw(Painter& painter, const Flat& place, Color color) {
    if (painter.IsFullyClipped()) return;
    UpdatePose();
    Flat base = painter.View() * place;
    std::uint32_t plain = painter.PackColorWithOpacity(color);
    for (const Shown& slot : shown) {
        const Attachment* part = slot.attachment.get();
        if (!part || !part->sprite || slot.alpha <= 0) continue;
        const SpriteInfo& sprite = *part->sprite.operator->();
        if (sprite.page < 0) Pages::See(sprite);
        std::uint32_t tint = plain;
        if (slot.alpha < 1 || std::memcmp(&slot.color, &White, sizeof White))
            tint = painter.PackColorWithOpacity({color.r * slot.color.r, color.g * slot.color.g, color.b * slot.color.b,
                                                 color.a * slot.color.a * slot.alpha});
        const Flat& bone = world[std::size_t(slot.bone)];
        const Box& uv = sprite.uv;
        if (!part->points.empty()) {
            std::vector<Vec2> uvs;
            for (Vec2 at : part->uvs)
                uvs.push_back({uv.left + uv.Width() * at.x, uv.top + (uv.bottom - uv.top) * at.y});
            painter.Triangles(place * bone, sprite.page, part->points, uvs, part->corners, tint);
            continue;
        }
        CornerTransform in(base * bone);
        Painter::Vertex* to = painter.AddQuads(sprite.page);
        Corner first = in.At(part->edge[0], uv.left, uv.bottom), across = in.At(part->edge[1], uv.right, uv.bottom),
               up = in.At(part->edge[3], uv.left, uv.top);
        Put(to[0], first, tint), Put(to[1], across, tint), Put(to[2], across + up - first, tint), Put(to[3], up, tint);
    }
}

}  // namespace engine
