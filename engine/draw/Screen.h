// The window, or a hidden one where there is no display. It shows painted frames, and reports touches and keys.
#pragma once
#include <string>
#include <vector>

#include "engine/draw/Painter.h"

namespace engine {

constexpr float screenWidth = 1280, screenHeight = 720;  // units, however large the window is

struct TouchEvent {
    enum class Phase { Begin, Move, End, Cancel };
    int finger = 0;
    Phase phase = Phase::Begin;
    Vec2 at;  // units from the lower left
};
struct KeyEvent {
    std::string key;  // "Escape", "Space", "Up", "A"...
    bool down = true;
};
struct ScreenEvents {
    std::vector<TouchEvent> touches;
    std::vector<KeyEvent> keys;
    std::string text;  // typed since the last Poll
    bool backspace = false, enter = false, quit = false, hidden = false, shown = false;
};

class Screen {
public:
    // Throws if nothing can be drawn on this machine; the message says why. `hidden`: no window is shown, but frames
    // can be captured.
    static void Open(const std::string& title, bool hidden = false);
    static bool IsOpen();
    static bool IsHidden();
    static void Close();
    static ScreenEvents Poll();
    static bool IsMinimised();
    static void WaitWhileMinimised();  // as phones do with an app that was put aside

    static Vec2 SizeInPixels();            // of the 16:9 picture, without the black bands beside it
    static Flat UnitsToPixelsTransform();  // units count from the lower left, pixels from the upper left
    static void Show(const Painter& painter);
    static void UploadPictures();  // sends new pictures to the graphics card, so that the next `Show` is faster
    static void WaitUntilDrawn();  // for measuring how long the graphics card draws
    static void Capture(const Painter& painter, const std::string& path);  // as PNG, without showing it
};

}  // namespace engine
