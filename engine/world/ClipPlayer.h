// Animation clips: named tracks that change a node's place, turn, size and alpha over time, play a figure's motions and
// call operations.
//
// In a .ui template:
//   clip Bounce 0.6 loop
//     y 0=0 0.3=12 0.6=0
//     Icon/turn 0=0 0.6=360       of the child Icon
//     Fox/plays 0=Run 0.4=Jump.   a figure's motion: repeated, or once if a dot follows
//     call 0.3=PlaySound          an operation of a component on the node
//
// A value speeds up and slows down softly, but passes a key without a stop if it goes on in the same direction. Two
// keys at one time make it jump.
#pragma once
#include <memory>

#include "engine/core/Node.h"

namespace engine {

struct Clip {
    std::string name;
    float length = 0;
    bool loop = false;
    struct Key {
        float time, value;
        std::string motion{};  // of a "plays" track, in place of a value
        bool loop = true;      // whether the motion repeats
    };
    struct Track {
        std::string path, what;  // path to a child, "" for the node itself; x y z turn scale sx sy alpha plays
        std::vector<Key> keys;
    };
    std::vector<Track> tracks;
    std::vector<std::pair<float, std::string>> calls;
};

class Clips {
public:
    static std::shared_ptr<const Clip> Find(const std::string& name);
    static void Add(Clip clip);
};

class ClipPlayer : public Component {
public:
    List<std::string> clips;  // names of clips that it can play without AddClip
    std::string playFirst;    // played each time it is enabled
    bool unscaled = false;    // goes on while the game's time is slow or stands still

    void AddClip(const std::string& name, std::shared_ptr<const Clip> clip);  // replaces a clip of that name
    bool HasClip(const std::string& name) const;
    void Play(const std::string& name);  // replaces the playing clip; an unknown name changes nothing
    void Stop();
    bool IsPlaying(std::string_view name = {}) const;  // without a name: whether any clip plays
    float Length(const std::string& name) const;
    void SetSpeed(const std::string& name, float speed);
    void SetTime(float seconds);

    void OnEnabled() override;
    void OnDisabled() override;
    static void AdvanceAll();

private:
    struct ClipWithSpeed {
        std::shared_ptr<const Clip> clip;
        float speed = 1;
    };
    void Advance(float seconds);
    void Show(float time);
    std::map<std::string, ClipWithSpeed> known;
    ClipWithSpeed playing;
    std::string playingClipName;
    float time = 0;
    bool begun = false;
};

// Shows its sprites one after the other, a new one each frame, in the SpriteRenderer or Image of its node.
class SpriteSequence : public Component {
public:
    List<std::string> sprites;
    bool loop = true, hideAtEnd = false;
    int index = 0;
    void Restart() { index = 0; }
    bool Ended() const { return !loop && index >= sprites.Count(); }
    void OnEnabled() override { Restart(); }
    void OnFrame() override;
};

class CameraShake : public Component {
public:
    void Shake(float strength, float seconds);
    void OnLateFrame() override;

private:
    float strength = 0, left = 0, whole = 0;
    Vec3 moved;
};

}  // namespace engine
