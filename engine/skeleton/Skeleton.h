// Jointed figures: bones that carry pictures, moved by named animations. They work without a scene and without a
// display, because the game's rules also use the length and the events of animations.
//
// A skeleton file (JSON, angles in degrees, lengths in pixels, y up):
//   {"bones":  [{"name":"body","parent":"root","x":0,"y":60,"turn":0,"sx":1,"sy":1}, ...],      parents first
//    "slots":  [{"name":"sword","bone":"hand","attachment":"sword"}, ...],                       drawn in this order
//    "skins":  {"default": {"sword": {"sword": {"path":"Training Sword","x":0,"y":30,"turn":90,"w":20,"h":80,
//                                               "points":[x,y,..],"uvs":[u,v,..],"corners":[..]}}}},   points: a mesh
//    "animations": {"Idle": {"length":1.2,
//         "bones": {"body": {"turn":[[0,0],[0.6,5],[1.2,0]], "x":.., "y":.., "sx":.., "sy":..}},
//         "slots": {"sword": {"attachment":[[0,"sword"]], "alpha":[[0,1]]}},
//         "events": [[0.3,"playSound","Swing"]]}}}
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Painter.h"

namespace engine {

struct Attachment {
    Sprite sprite;
    Vec2 edge[4];  // corners of a plain picture, in the bone's units
    // A mesh, if it has points; its texture coordinates are fractions of the sprite from the upper left.
    std::vector<Vec2> points, uvs;
    std::vector<std::uint16_t> corners;
    std::string name;
    Vec2 at, size;
    float turn = 0;      // degrees
    void UpdateEdges();  // to be called after a change of place or size
};
using AttachmentRef = std::shared_ptr<const Attachment>;

struct Skin {
    std::string name;
    std::vector<std::pair<int, AttachmentRef>> attachments;  // by slot
    AttachmentRef Find(int slot, std::string_view attachment) const;
    void Set(int slot, AttachmentRef attachment);  // under the attachment's own name
    mutable std::size_t last = 0;                  // index of the attachment found last, where the next search begins
};

struct SkeletonEvent {
    float time;
    std::string name, text;
};

struct Animation {
    enum What : std::uint8_t { Turn, X, Y, ScaleX, ScaleY };
    struct Key {
        float time, value;
    };
    struct Track {
        std::uint16_t bone;
        What what;
        std::uint16_t first, count;  // its keys in `Animation::keys`
    };
    struct SlotTrack {
        int slot;
        std::vector<std::pair<float, std::string>> attachments;
        std::vector<Key> alpha;
    };
    std::string name;
    float length = 0;
    std::vector<Track> tracks;
    std::vector<Key> keys;
    std::vector<SlotTrack> slots;
    std::vector<SkeletonEvent> events;

    void AddTrack(int bone, What what, std::vector<Key> keys);
    void StretchTo(float seconds);  // stretches it to this length, with its keys and events
};

class SkeletonData {
public:
    struct Bone {
        std::string name;
        int parent = -1;
        float x = 0, y = 0, turn = 0, sx = 1, sy = 1;
    };
    struct Slot {
        std::string name;
        int bone = 0;
        std::string attachment;
    };
    std::string name;
    float scale = 1, defaultCrossFadeSeconds = 0;
    std::vector<Bone> bones;
    std::vector<Slot> slots;
    std::vector<Skin> skins;  // the first is the default one

    // `findSprite` gives the picture for a "path" in the file. Throws if the file is damaged; the message says what is
    // wrong.
    static std::shared_ptr<SkeletonData> Parse(std::string_view json,
                                               const std::function<Sprite(const std::string&)>& findSprite,
                                               float scale = 1);

    int FindBone(std::string_view name) const;
    int FindSlot(std::string_view name) const;
    const Skin* FindSkin(std::string_view name) const;
    const Animation* FindAnimation(std::string_view name) const;  // null if unknown
    float Duration(std::string_view name) const;                  // 0 if unknown
    void Add(Animation animation);
    // Makes an animation that the file does not have. Called once for each unknown name.
    std::function<std::unique_ptr<Animation>(const SkeletonData&, std::string_view name)> generateAnimation;

private:
    friend class SkeletonState;
    struct BoneRestPose {  // a bone's place relative to its parent
        float x, y, turn, sx, sy;
    };
    mutable std::vector<BoneRestPose> rest;  // of all bones; together in memory, because each frame reads them
    mutable std::vector<int> parents;
    mutable std::vector<std::pair<std::string, std::unique_ptr<Animation>>> animations;
};

// One figure: its looks, the animations that it plays, and its pose.
class SkeletonState {
public:
    struct Track {
        const Animation* animation = nullptr;
        bool loop = false, complete = false;  // complete: it has reached its end at least once
        float time = 0, crossFadeElapsedSeconds = 0, mix = 0;
        const Animation* before = nullptr;  // the animation before this one, which fades out
        bool beforeLoops = false;
        float previousAnimationTime = 0;
        // By track of the animation: the key used last, where the next search begins.
        std::vector<std::uint16_t> lastKeyIndexByTrack;
    };

private:
    struct Shown {
        AttachmentRef attachment;
        int bone;
        float alpha = 1;
        Color color;
        const std::string* animatedAttachmentName = nullptr;  // name of the attachment that an animation set last
        Color ColorIn(Color figure) const {
            return {figure.r * color.r, figure.g * color.g, figure.b * color.b, figure.a * color.a * alpha};
        }
    };
    std::vector<Track> tracks;  // first in the object, because each frame reads them
    std::vector<Shown> shown;
    bool isPoseCurrent = false;

public:
    float timeScale = 1;
    std::shared_ptr<const SkeletonData> data;
    explicit SkeletonState(std::shared_ptr<const SkeletonData> data);

    // Starts an animation from its beginning. `mixSeconds` below 0 means `defaultCrossFadeSeconds`; an unknown name
    // plays nothing.
    void Set(int track, std::string_view name, bool loop, float mixSeconds = -1);
    void FadeOutTrack(int track, float mixSeconds = 0);
    void ClearTracks();
    Track* Current(int track = 0) {       // null if the track plays nothing
        auto index = std::size_t(track);  // a negative number becomes too large
        return index < tracks.size() && tracks[index].animation ? &tracks[index] : nullptr;
    }
    void Advance(float seconds);
    std::function<void(const SkeletonEvent&)> onEvent;
    // Called when an animation has reached its end, for a loop at the end of each round.
    std::function<void(const Animation&)> onAnimationEnd;

    // --- Looks of this figure alone
    void SetSkin(std::string_view name);
    void SetSkin(Skin skin, bool attach = true);          // a skin that code has put together
    void SetAttachment(int slot, std::string_view name);  // "" takes it off
    void SetAttachment(int slot, AttachmentRef attachment) {
        shown[std::size_t(slot)].attachment = std::move(attachment);
        shown[std::size_t(slot)].animatedAttachmentName = nullptr;
    }
    AttachmentRef GetAttachment(int slot) const { return shown[std::size_t(slot)].attachment; }
    // Gives the slot's attachment another picture, for this figure alone.
    void SetSlotSprite(int slot, Sprite sprite);
    void SetSlotColor(int slot, Color color) { shown[std::size_t(slot)].color = color; }
    void ResetAttachments();

    // --- The pose, computed only when it is asked for
    void UpdatePose();
    const Flat& BoneTransform(int bone);  // in the figure's units
    // How far its pictures reach from its origin, in the same units, but those whose slot has `without` in its name.
    Box PictureEdges(std::string_view without = "-");
    void Draw(Painter& painter, const Flat& place, Color color);

private:
    std::vector<Flat> world;  // by bone
    void Apply(std::vector<SkeletonData::BoneRestPose>& local, Track& track, const Animation& animation, float time,
               float weight);
    void ShowAnimatedSlot(const Animation::SlotTrack& track, float time);
    Skin skin;
};

}  // namespace engine
