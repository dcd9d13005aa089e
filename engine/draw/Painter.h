// Collects what is to be drawn in one frame: triangles by texture page and clip.
#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "engine/core/Math.h"
#include "engine/draw/Sprite.h"

namespace engine {

struct Affine;

// A step in the plane: (x, y) -> (a x + c y + x0, b x + d y + y0).
struct Flat {
    float a = 1, b = 0, c = 0, d = 1, x = 0, y = 0;
    Vec2 operator*(Vec2 p) const { return {a * p.x + c * p.y + x, b * p.x + d * p.y + y}; }
    Flat operator*(const Flat& o) const {
        return {a * o.a + c * o.b, b * o.a + d * o.b,     a * o.c + c * o.d,
                b * o.c + d * o.d, a * o.x + c * o.y + x, b * o.x + d * o.y + y};
    }
};
Flat Flatten(const Affine& world);  // seen from the side

enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };

class Painter {
public:
    struct Vertex {
        float x, y, u, v;
        std::uint32_t color;  // multiplied with alpha
    };
    struct Batch {
        int page;
        Box clip;  // in pixels from the top left; everything if it is empty on both sides
        int firstVertex, firstIndex;
    };

    void Clear();
    // How units become pixels from here on.
    void SetView(const Flat& toPixels) { view = toPixels; }
    const Flat& View() const { return view; }

    float opacity = 1;  // of all that follows
    std::uint32_t Packed(Color color) const { return Pack(Faded(color, opacity)); }

    void PushClip(Box pixels);  // within the one before
    void PopClip();
    bool ClipsAll() const;  // nothing drawn now would be seen
    Box ToPixels(const Flat& place, const Box& box) const;

    // Boxes are in the units of `place`, y up.
    void Rectangle(const Flat& place, const Box& box, Color color);
    void Image(const Flat& place, const Box& box, const Sprite& sprite, Color color, bool flipX = false);
    void Sliced(const Flat& place, const Box& box, const Sprite& sprite, Color color);  // its borders keep their width
    // Only the part `amount` of the way round or along. `origin` counts as the method does: 0 is left or bottom.
    void Filled(const Flat& place, const Box& box, const Sprite& sprite, Color color, FillMethod method, int origin,
                float amount, bool clockwise = true);
    void Quad(const Flat& place, const Box& box, int page, const Box& uv, std::uint32_t color);
    // Any mesh: positions in the units of `place`, coordinates on the page.
    void Triangles(const Flat& place, int page, std::span<const Vec2> points, std::span<const Vec2> uvs,
                   std::span<const std::uint16_t> corners, std::uint32_t color);
    // Room for `count` quads at once, whose vertices the caller fills in pixels.
    Vertex* Quads(int page, int count);

    std::vector<Vertex> vertices;
    std::vector<int> indices;  // relative to the batch's first vertex
    std::vector<Batch> batches;

private:
    void Begin(int page);
    Flat view;
    std::vector<Box> clips;
    bool clipChanged = true;
};

}  // namespace engine
