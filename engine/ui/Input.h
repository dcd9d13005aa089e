// Touches, keys and typed text of this frame.
#pragma once
#include <functional>
#include <memory>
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
    // Went down in this frame. In a fixed step: since the one before, so that exactly one sees it. While a text is
    // typed, keys are letters and the back key ends the typing.
    static bool Pressed(std::string_view key);
    static bool Held(std::string_view key);
    static bool BackPressed() { return Pressed("Escape"); }

    static float dragThreshold;  // units; further than that a press is no tap
    // A key that stands for a finger on a widget, as one mouse cannot hold a joystick and press a button.
    static void BindKey(std::string_view key, Ref<Node> widget);
    static void PressIfUnderFinger(
        const Ref<Node>& widget);  // it came under a finger that holds nothing else: that presses it now
    // Asked when no panel takes a touch: what does so in the world there, or none. Filled by the world's shapes.
    static inline std::function<Ref<Node>(Vec3 world)> inWorld;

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

// Asks for a text without a field of its own, as a phone's keyboard does: a line on the screen shows what is typed.
// It closes with Enter, with the back key, or when nobody holds it any more.
class Keyboard {
public:
    static std::shared_ptr<Keyboard> Open(std::string text = "");  // closes the one before
    std::string text;
    bool done = false, cancelled = false;
    bool IsOpen() const { return !done && !cancelled; }
    void Close() { cancelled |= IsOpen(); }

    static std::shared_ptr<Keyboard> Current();  // the open one, or none
    static void PaintCurrent(Painter& painter);
};

}  // namespace engine
