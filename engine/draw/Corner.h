// A corner of a drawn quad. Its position and its texture coordinates are one vector, so that the processor computes
// them together.
#pragma once
#include <cstring>

#include "engine/draw/Painter.h"

namespace engine {

using Corner = float __attribute__((vector_size(16)));  // x, y, u, v

// Turns points into corners on the screen, by the transform `m`.
struct CornerTransform {
    explicit CornerTransform(const Flat& m) : x{m.a, m.b}, y{m.c, m.d}, origin{m.x, m.y} {}
    Corner At(Vec2 p, float u, float v) const { return x * p.x + y * p.y + (origin + Corner{0, 0, u, v}); }
    Corner x, y, origin;
};

inline void Put(Painter::Vertex& vertex, Corner at, std::uint32_t color) {
    std::memcpy(&vertex, &at, sizeof at);
    vertex.color = color;
}

}  // namespace engine
