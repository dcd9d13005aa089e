// Shapes that are made of others. Each function takes distances to shapes and returns the distance to the new one, as
// those in Picture.h do. Coordinates count from the upper left.
#pragma once
#include <algorithm>
#include <cmath>

#include "engine/draw/Picture.h"

namespace engine {

constexpr float noShape = 1e3f;  // to begin with, if shapes are added one after the other
inline float AnyOf(float one, auto... others) { return std::min({one, others...}); }
inline float Within(float one, auto... others) { return std::max({one, others...}); }  // only what lies in all of them
inline float Without(float whole, float hole) { return std::max(whole, -hole); }
inline float EdgeOf(float shape, float halfWidth) { return std::fabs(shape) - halfWidth; }  // a line along its edge
inline float Rounded(float shape, float radius) { return shape - radius; }  // larger by this, with round corners

// A shape that is drawn at this point lies on both sides of the upright line at x. Its own x counts from there.
inline Vec2 Mirrored(Vec2 p, float x) { return {std::fabs(p.x - x), p.y}; }

inline float Above(Vec2 p, float y) { return p.y - y; }
inline float Below(Vec2 p, float y) { return y - p.y; }
inline float LeftOf(Vec2 p, float x) { return p.x - x; }
inline float RightOf(Vec2 p, float x) { return x - p.x; }

}  // namespace engine
