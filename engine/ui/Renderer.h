// The base of everything that is seen, in panels and in the world.
#pragma once
#include "engine/core/Node.h"
#include "engine/draw/Painter.h"

namespace engine {

enum class SortingLayer { Default, UI };

class Renderer : public Component {
public:
    SortingLayer layer = SortingLayer::Default;  // in the world; within a canvas only the tree counts
    int order = 0;
    Color color;

    // `place` leads from this node's own units to the painter's.
    virtual void Draw(Painter& painter, const Flat& place) = 0;
    // All art that it can show, while it is perhaps not even created.
    virtual void PreloadArt(Painter& offscreenPainter, const Flat& place) { Draw(offscreenPainter, place); }
    virtual Box Bounds() const;  // in own units
    bool Contains(Vec2 local) const { return Bounds().Has(local); }
};

}  // namespace engine
