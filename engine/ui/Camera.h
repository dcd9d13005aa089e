// Looks at the world from the side, without perspective.
#pragma once
#include <functional>

#include "engine/core/Node.h"
#include "engine/draw/Painter.h"

namespace engine {

class Camera : public Component {
public:
    float size = 5;            // half the height that it sees, in world units
    Box viewport{0, 0, 1, 1};  // fractions of the screen
    int depth = 0;             // cameras of a higher depth draw over others
    int hiddenLayers = 0;      // bits of node layers that it does not see
    Color background = Black;
    std::function<void()> beforeDraw;

    static Ref<Camera> Main();  // the camera tagged "MainCamera", else the first one
    Flat WorldToScreenTransform() const;
    Vec2 WorldToScreen(Vec3 world) const { return WorldToScreenTransform() * world.XY(); }
    Vec3 ScreenToWorld(Vec2 screen) const;
    Box VisibleArea() const;  // in world units
};

}  // namespace engine
