// Pixels in memory, and shapes drawn into them.
#pragma once
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"

namespace engine {

struct Picture {  // rows from the top; red, green, blue, alpha: the colours are multiplied with alpha
    int width = 0, height = 0;
    std::vector<std::uint32_t> pixels;
    float pixelsPerUnit = 1;  // pixels for each unit of the coordinates in which shapes are given

    Picture() = default;
    Picture(int width, int height) : width(width), height(height), pixels(std::size_t(width) * std::size_t(height)) {}
    std::uint32_t& At(int x, int y) { return pixels[std::size_t(y) * std::size_t(width) + std::size_t(x)]; }
    std::uint32_t At(int x, int y) const { return pixels[std::size_t(y) * std::size_t(width) + std::size_t(x)]; }
    void BlendRow(int x, int y, int count, Color color);           // blends `color` over `count` pixels from x on
    Picture Part(int left, int top, int width, int height) const;  // throws if the part is not inside the picture

    static Picture Decode(std::string_view file);  // PNG or JPEG; throws if it is damaged
    static Vec2 Size(std::string_view file);       // in pixels; of a PNG only the header is read
    void SavePng(const std::string& path) const;
};

inline std::uint32_t Pack(Color c) {  // red, green and blue are multiplied with alpha
    float a = Clamp01(c.a) * 255;
    auto part = [a](float f) { return std::uint32_t(int(Clamp01(f) * a + .5f)); };
    return part(c.r) | part(c.g) << 8 | part(c.b) << 16 | std::uint32_t(int(a + .5f)) << 24;
}

// --- Distances from a point to the edge of a shape, below 0 inside it. Drawing by distance gives clean edges at any
// size.

namespace shape {
inline float Circle(Vec2 p, Vec2 centre, float radius) { return (p - centre).Length() - radius; }
float Box(Vec2 p, Vec2 centre, Vec2 halfSize, float cornerRadius = 0, float radians = 0);
float Line(Vec2 p, Vec2 a, Vec2 b, float thickness);
float Polygon(Vec2 p, const Vec2* corners, std::size_t count);
inline float Polygon(Vec2 p, std::initializer_list<Vec2> corners) {
    return Polygon(p, corners.begin(), corners.size());
}
inline float Polygon(Vec2 p, const std::vector<Vec2>& corners) { return Polygon(p, corners.data(), corners.size()); }
}  // namespace shape

// Colours of the top and the bottom row of the area that Fill is given.
struct Shade {
    Color top, bottom;
    Shade(Color all) : top(all), bottom(all) {}
    Shade(Color top, Color bottom) : top(top), bottom(bottom) {}
};
Color Mix(Color a, Color b, float f);
inline Color Lighter(Color c, float f) { return Mix(c, {1, 1, 1, c.a}, f); }
inline Color Darker(Color c, float f) { return Mix(c, {0.03f, 0.08f, 0.12f, c.a}, f); }
inline Color Faded(Color c, float a) { return {c.r, c.g, c.b, c.a * a}; }

// Fills where distance(point) < 0, with an edge of `edgeWidth` pixels, only in the given columns and rows. `distance`
// may return too little, but never too much, because Fill treats all pixels within that distance alike, without calling
// it again.
template <class Distance>
void Fill(Picture& picture, const Distance& distance, const Shade& shade, float edgeWidth = 1, int left = 0,
          int top = 0, int right = 1 << 20, int bottom = 1 << 20) {
    right = right < picture.width ? right : picture.width;
    bottom = bottom < picture.height ? bottom : picture.height;
    left = left > 0 ? left : 0;
    top = top > 0 ? top : 0;
    for (int y = top; y < bottom; y++) {
        Color row = Mix(shade.top, shade.bottom, bottom - top > 1 ? float(y - top) / float(bottom - top - 1) : 0);
        for (int x = left, count; x < right; x += count) {
            float d =
                distance(Vec2{float(x) + .5f, float(y) + .5f} * (1 / picture.pixelsPerUnit)) * picture.pixelsPerUnit;
            float alike = (d < 0 ? -d : d) - edgeWidth / 2 - .01f, cover = Clamp01(.5f - d / edgeWidth);
            count = alike > 1 ? 1 + int(alike < 9999 ? alike : 9999) : 1;
            if (count > right - x) count = right - x;
            if (cover > 0) picture.BlendRow(x, y, count, Faded(row, cover));
        }
    }
}

}  // namespace engine
