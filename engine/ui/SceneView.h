// Everything that is seen, in its one drawing order: sorting layer, order, depth, place in the tree.
#pragma once
#include <functional>
#include <string>

#include "engine/core/Node.h"
#include "engine/draw/Painter.h"

namespace engine {

class Renderer;

class SceneView {
public:
    static void Paint(Painter& painter);  // the whole scene, whether or not anybody looks
    // Draws on the open screen at the end of each frame in which somebody looks.
    static void Start();
    // Paints and shows, with 8 ms for new art. If that is not enough, the last picture stays until the next call.
    static void ShowFrame();
    // Draws all pictures, figures and letters of an object before it is seen, also of one that is switched off:
    // 8 ms of them a call, true once nothing is left.
    static bool PreloadArt(Node& node);
    static void Capture(const std::string& path);  // the scene as it stands now, as PNG

    struct Hit {
        Ref<Node> node;       // the topmost widget there that takes touches
        bool usable = false;  // not within a switched-off group
        Ref<Node> list{};     // whose view lies over that widget there, with a gap in what it shows
    };
    static Hit At(Vec2 screen);
    static bool IsTappable(Node& widget);        // a finger on its middle
    static Vec2 MiddleOnScreen(Node& widget);    // the middle of a widget
    static Vec3 MiddleInWorld(Node& widget);     // the same, for what shall stand there
    static Flat NodeToScreen(const Node& node);  // own units to screen units
};

}  // namespace engine
