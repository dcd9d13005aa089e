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
    static const Touch& GetTouch(int index);  // throws if there are fewer touches
    // Whether the key went down in this frame. In a fixed step: since the step before, so that exactly one step sees
    // it. While a text is typed it is false, and the back key ends the typing.
    static bool Pressed(std::string_view key);
    static bool Held(std::string_view key);
    static bool BackPressed() { return Pressed("Escape"); }

    static float dragThreshold;  // screen units; a finger that moves further drags, and does not tap
    // The key acts as a finger on the widget, because one mouse cannot hold a joystick and press a button at the same
    // time.
    static void BindKey(std::string_view key, Ref<Node> widget);
    // presses a widget that has appeared under a finger which holds nothing else
    static void PressIfUnderFinger(const Ref<Node>& widget);
    // Called when no panel takes a touch: returns the node in the world that takes it, or an empty Ref. Shape.cpp sets
    // it.
    static inline std::function<Ref<Node>(Vec3 world)> inWorld;

    static void Start();  // from now on, each frame reads touches and keys
    static void ProcessEvents(const ScreenEvents& events);

    // --- For tests: fingers on what is really drawn. Each call runs the frames it needs.
    // Throws if the widget is hidden, off the screen or covered; the message names what covers it.
    static void Tap(Ref<Node> widget);
    static void Tap(std::string_view nameOrPath);
    static void TapAt(Vec2 screen);
    static void Swipe(Vec2 from, Vec2 to, int frames = 10);
    static void Press(std::string_view key, int frames = 1);
    static void Type(std::string_view text);
};

// Asks for a text without an input field: a line on the screen shows what is typed. It closes with Enter, with the back
// key, or when nobody keeps the pointer that Open returned.
class TextPrompt {
public:
    static std::shared_ptr<TextPrompt> Open(std::string text = "");  // closes a prompt that is still open
    std::string text;
    bool done = false, cancelled = false;
    bool IsOpen() const { return !done && !cancelled; }
    void Close() { cancelled |= IsOpen(); }

    static std::shared_ptr<TextPrompt> Current();  // the open prompt, or null
    static void PaintCurrent(Painter& painter);
};

}  // namespace engine
