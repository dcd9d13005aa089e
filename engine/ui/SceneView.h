// Draws all that is seen, sorted by sorting layer, order, depth and place in the tree, and finds what a finger touches.
#pragma once
#include <functional>
#include <string>

#include "engine/core/Node.h"
#include "engine/draw/Painter.h"

namespace engine {

class Renderer;

class SceneView {
public:
    static void Paint(Painter& painter);  // the whole scene, also without a screen
    // From now on each frame is drawn on the open screen, unless that is hidden.
    static void Start();
    // Draws the scene and shows it, with at most 8 ms for new pictures. If that is not enough, the screen keeps its
    // last picture until the next call.
    static void ShowFrame();
    // Draws all pictures, figures and texts of an object before it is seen, also if it is switched off. Each call takes
    // at most 8 ms; returns true once nothing is left.
    static bool PreloadArt(Node& node);
    static void Capture(const std::string& path);  // the scene as it stands now, as PNG

    struct Hit {
        Ref<Node> node;       // the topmost widget there that takes touches
        bool usable = false;  // false within a CanvasGroup that is not interactable
        Ref<Node> list{};     // the scroll view there, if the point is in a gap between its rows
    };
    static Hit At(Vec2 screen);
    static bool IsTappable(Node& widget);                 // whether a finger on its middle reaches it
    static Vec2 MiddleOnScreen(Node& widget);             // in screen units
    static Vec3 MiddleInWorld(Node& widget);              // in world units, for objects that are put there
    static Flat NodeToScreenTransform(const Node& node);  // turns the node's own units into screen units
};

}  // namespace engine
