// Breaks texts into lines of glyphs. The glyphs are measured once, in em, so another font size or width needs only
// arithmetic.
#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Painter.h"

namespace engine {

enum class TextAlign {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};

struct TextStyle {
    std::string_view font;
    float size = 24;
    bool bold = false, rich = true;
    bool wrap = true;      // breaks lines at the box's width
    bool overflow = true;  // shows lines below the box
    bool bestFit = false;  // the largest size from minSize to maxSize that fits the box
    float minSize = 10, maxSize = 40, lineSpacing = 1;
    TextAlign align = TextAlign::MiddleCenter;
    bool italic = false;
    bool operator==(const TextStyle&) const = default;
};

struct ShapedText;
struct TextLine;

class TextLayout {
public:
    TextLayout() = default;
    // Lays the text out in a box of this size; a width or height of 0 sets no limit.
    TextLayout(std::string_view text, const TextStyle& style, Vec2 box);

    Vec2 size;           // width and height of the text
    float fontSize = 0;  // the size in use, which best fit may have chosen
    int lineCount = 0;

    // `place` is the transform whose origin is the box's lower left corner.
    void Paint(Painter& painter, const Flat& place, Color color, Color outline = {0, 0, 0, 0},
               float outlineWidth = 0) const;

    static Vec2 PreferredSize(std::string_view text, const TextStyle& style, float width = 0);

private:
    struct Placed {
        std::uint32_t glyph;
        std::uint16_t face, tint;  // tint: 0 is the text's own colour
        float x, y, size;
    };
    std::vector<Placed> glyphs;
    std::vector<Color> tints;
    bool italic = false;

    // What was painted last. Most texts look the same in the next frame, and their quads are used again.
    struct Look {
        Flat place;  // in pixels
        Color color, outline;
        float outlineWidth = 0, opacity = 1;
        unsigned letters = 0;  // the value of `Fonts::letters` at that time
        bool operator==(const Look&) const = default;
    };
    void PlaceLines(const ShapedText& text, const std::vector<TextLine>& lines, const TextStyle& style, Vec2 box);
    void Draw(const Look& look) const;
    using Quad = std::array<Painter::Vertex, 4>;
    Quad* DrawGlyphs(const Look& look, float scale, int outlinePixels, Quad* next) const;
    std::uint32_t TintOf(const Placed& glyph, const Look& look) const;
    void CountQuad(int page) const;  // adds a quad on this texture page to `runs`

    struct Run {  // successive quads on one texture page
        int page, count;
    };
    mutable Look lastPainted;
    mutable std::vector<Run> runs;
    mutable std::vector<Quad> quads;
};

}  // namespace engine
