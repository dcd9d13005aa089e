// The base of everything that is seen, in panels and in the world.
#pragma once
#include "engine/core/Node.h"
#include "engine/draw/Painter.h"

namespace engine {

enum class SortingLayer { Default, UI };

class Renderer : public Component {
public:
    SortingLayer layer = SortingLayer::Default;  // for renderers in the world; a canvas draws in tree order
    int order = 0;
    Color color;

    // `place` leads from this node's own units to the painter's.
    virtual void Draw(Painter& painter, const Flat& place) = 0;
    // Draws all art that it can show before it is seen. OnCreated may not have run yet.
    virtual void PreloadArt(Painter& offscreenPainter, const Flat& place) { Draw(offscreenPainter, place); }
    virtual Box Bounds() const;  // in the node's own units
    bool Contains(Vec2 local) const { return Bounds().Has(local); }
};

}  // namespace engine
