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

    // `place` turns this node's own units into the painter's.
    virtual void Draw(Painter& painter, const Flat& place) = 0;
    // Draws all pictures that it may show later, so that they are ready in time. OnCreated may not have run yet.
    virtual void PreloadArt(Painter& offscreenPainter, const Flat& place) { Draw(offscreenPainter, place); }
    virtual Box Bounds() const;  // in the node's own units
    bool Contains(Vec2 local) const { return Bounds().Has(local); }
};

}  // namespace engine
