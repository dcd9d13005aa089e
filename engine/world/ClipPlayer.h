// Movements by name: where a node is, how it is turned and how large, how clear, what a figure plays, and what is
// called on the way.
//
// In a template file:
//   clip Bounce 0.6 loop
//     y 0=0 0.3=12 0.6=0
//     Icon/turn 0=0 0.6=360       a child's
//     Fox/plays 0=Run 0.4=Jump.   a figure's motion: over and over, or once with a dot
//     call 0.3=PlaySound          a listed operation of a component on the node
//
// A value starts and lands softly, but passes a key between two that lead the same way without a stop. Two keys at one
// time are a cut.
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
        std::string motion{};  // in place of a value
        bool loop = true;      // of the motion
    };
    struct Track {
        std::string path, what;  // x y z turn scale sx sy alpha plays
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
    List<std::string> clips;  // known from the start, under their own names
    std::string playFirst;    // when it is switched on
    bool unscaled = false;    // goes on while the game's time is slow or stands still

    void AddClip(const std::string& name, std::shared_ptr<const Clip> clip);  // replaces
    bool HasClip(const std::string& name) const;
    void Play(const std::string& name);  // stops the playing one; an unknown name plays nothing
    void Stop();
    bool IsPlaying(std::string_view name = {}) const;  // none named: any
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

// One sprite a frame, on the picture beside it.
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
