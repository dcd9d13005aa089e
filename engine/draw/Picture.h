// Pixels in memory, and shapes drawn into them.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"

namespace engine {

struct Picture {  // rows from the top; red, green, blue, alpha, multiplied with alpha
    int width = 0, height = 0;
    std::vector<std::uint32_t> pixels;
    float detail = 1;  // pixels to each unit that shapes are given in

    Picture() = default;
    Picture(int width, int height) : width(width), height(height), pixels(std::size_t(width) * std::size_t(height)) {}
    std::uint32_t& At(int x, int y) { return pixels[std::size_t(y) * std::size_t(width) + std::size_t(x)]; }
    std::uint32_t At(int x, int y) const { return pixels[std::size_t(y) * std::size_t(width) + std::size_t(x)]; }
    void Blend(int x, int y, Color color);                         // over what is there
    Picture Part(int left, int top, int width, int height) const;  // fails if it does not lie within

    static Picture Decode(std::string_view file);  // PNG, JPEG; fails if it is damaged
    void SavePng(const std::string& path) const;
};

std::uint32_t Pack(Color color);  // multiplied with alpha

// --- Signed distances, in pixels: below 0 is inside. Drawing by distance gives clean edges at any size.

namespace shape {
inline float Circle(Vec2 p, Vec2 centre, float radius) { return (p - centre).Length() - radius; }
float Box(Vec2 p, Vec2 centre, Vec2 half, float round = 0, float turn = 0);
float Line(Vec2 p, Vec2 a, Vec2 b, float thick);
float Polygon(Vec2 p, const std::vector<Vec2>& corners);
}  // namespace shape

// Colours from top to bottom of the shape.
struct Shade {
    Color top, bottom;
    Shade(Color all) : top(all), bottom(all) {}
    Shade(Color top, Color bottom) : top(top), bottom(bottom) {}
};
Color Mix(Color a, Color b, float f);
inline Color Lighter(Color c, float f) { return Mix(c, {1, 1, 1, c.a}, f); }
inline Color Darker(Color c, float f) { return Mix(c, {0.03f, 0.08f, 0.12f, c.a}, f); }
inline Color Faded(Color c, float a) { return {c.r, c.g, c.b, c.a * a}; }

// Fills where distance(point) < 0; `soft` pixels wide edge. Only within the given rows and columns.
template <class Distance>
void Fill(Picture& picture, const Distance& distance, const Shade& shade, float soft = 1, int left = 0, int top = 0,
          int right = 1 << 20, int bottom = 1 << 20) {
    right = right < picture.width ? right : picture.width;
    bottom = bottom < picture.height ? bottom : picture.height;
    left = left > 0 ? left : 0, top = top > 0 ? top : 0;
    for (int y = top; y < bottom; y++) {
        Color row = Mix(shade.top, shade.bottom, bottom - top > 1 ? float(y - top) / float(bottom - top - 1) : 0);
        for (int x = left; x < right; x++) {
            float d = distance(Vec2{float(x) + .5f, float(y) + .5f} * (1 / picture.detail)) * picture.detail;
            float cover = Clamp01(.5f - d / soft);
            if (cover > 0) picture.Blend(x, y, Faded(row, cover));
        }
    }
}

}  // namespace engine
