// Touches, keys and typed text of this frame.
#pragma once
#include <string>
#include <string_view>

#include "engine/draw/Screen.h"
#include "engine/ui/Control.h"

namespace engine {

struct Touch {
    int finger = 0;
    TouchEvent::Phase phase = TouchEvent::Phase::Begin;
    Vec2 position, delta;
};

class Input {
public:
    static int TouchCount();
    static const Touch& GetTouch(int index);  // fails if there are fewer
    // Went down in this frame. In a fixed step: since the last one, so that none is missed.
    static bool Pressed(std::string_view key);
    static bool Held(std::string_view key);
    static bool BackPressed() { return Pressed("Escape"); }

    static float dragThreshold;  // units; further than that a press is no tap
    // A key that stands for a finger on a widget, as one mouse cannot hold a joystick and press a button.
    static void StandFor(std::string_view key, Ref<Node> widget);
    // Asked when no panel takes a touch: the control in the world there, or none.
    static std::function<Ref<Node>(Vec3 world)> inWorld;

    static void Start();  // reads the screen each frame
    static void Feed(const ScreenEvents& events);

    // --- For tests: fingers on what is really drawn. Each runs the frames it takes.
    static void Tap(Ref<Node> widget);  // fails if it is hidden, off the screen or covered, naming what covers it
    static void Tap(std::string_view nameOrPath);
    static void TapAt(Vec2 screen);
    static void Swipe(Vec2 from, Vec2 to, int frames = 10);
    static void Press(std::string_view key, int frames = 1);
    static void Type(std::string_view text);
};

// Asks for a text without a field of its own: the phone's keyboard.
class Keyboard {
public:
    static void Open(std::string_view text);
    static std::string text;
    static bool done, cancelled;
    static bool IsOpen();

private:
    friend class Input;
    static bool open;
};

}  // namespace engine
