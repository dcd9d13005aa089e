// Collects what is to be drawn in one frame, as triangles grouped by texture page and clip.
#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "engine/core/Math.h"
#include "engine/draw/Sprite.h"

namespace engine {

enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };

class Painter {
public:
    struct Vertex {
        float x, y, u, v;
        std::uint32_t color;  // red, green and blue are multiplied with alpha
    };
    struct Batch {
        int page;
        Box clip;                     // in pixels from the top left; Box() clips nothing
        int firstVertex, firstIndex;  // a batch without indices consists of quads, four vertices each
    };
    class Vertices {  // a list whose new items are not initialised: the caller of Add writes them
    public:
        Vertex* Add(std::size_t more) {
            if (count + more > room) Grow(count + more);
            return all.get() + std::exchange(count, count + more);
        }
        const Vertex* data() const { return all.get(); }
        std::size_t size() const { return count; }
        bool empty() const { return !count; }
        void clear() { count = 0; }

    private:
        void Grow(std::size_t minCount);
        std::unique_ptr<Vertex[]> all;
        std::size_t count = 0, room = 0;
    };

    void Clear();
    // Sets how units become pixels for all that is drawn from now on.
    void SetView(const Flat& toPixels) { view = toPixels; }
    const Flat& View() const { return view; }

    float opacity = 1;  // of all that is drawn from now on
    std::uint32_t PackColorWithOpacity(Color color) const { return Pack(Faded(color, opacity)); }

    void PushClip(Box pixels);  // what the previous clip hides stays hidden
    void PopClip();
    bool IsFullyClipped() const;  // true if nothing drawn now would be seen
    Box ToPixels(const Flat& place, const Box& box) const;

    // Boxes are in the units of `place`, y up.
    void Rectangle(const Flat& place, const Box& box, Color color);
    void Image(const Flat& place, const Box& box, const Sprite& sprite, Color color, bool flipX = false);
    // Stretches the sprite to the box, but its borders keep their width.
    void SlicedImage(const Flat& place, const Box& box, const Sprite& sprite, Color color);
    // Draws the part `amount` (0 to 1) of an image, along it or around a point. `origin` is the side or corner where
    // the part begins: 0 is left, bottom or lower left. The other numbers are explained in Painter.cpp.
    void Filled(const Flat& place, const Box& box, const Sprite& sprite, Color color, FillMethod method, int origin,
                float amount, bool clockwise = true);
    void Quad(const Flat& place, const Box& box, int page, const Box& uv, std::uint32_t color);
    // Draws any mesh: positions in the units of `place`, texture coordinates on the page.
    void Triangles(const Flat& place, int page, std::span<const Vec2> points, std::span<const Vec2> uvs,
                   std::span<const std::uint16_t> cornerIndices, std::uint32_t color);
    // Adds quads. The caller writes their vertices, in pixels, before it adds anything else.
    Vertex* AddQuads(int page, int count = 1) {
        if (page != open) {
            Begin(page);
            open = page;
        }
        return vertices.Add(std::size_t(count) * 4);
    }

    Vertices vertices;
    std::vector<int> indices;  // relative to the batch's first vertex
    std::vector<Batch> batches;

private:
    bool SeeArt(const SpriteInfo& sprite, const Flat& place, const Box& box) const;
    void Begin(int page);
    Flat view;
    std::vector<Box> clips;
    static constexpr int none = -2;  // no page; -1 is the page of art that is not drawn yet
    int open = none;                 // the page of the last batch, if more quads can join that batch
};

}  // namespace engine
