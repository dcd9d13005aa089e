// Landscapes without a file: whole pictures, and the rows of tiles that a stage rolls past the camera.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Picture.h"

namespace engine {

struct Land {
    std::string name;
    Color high, low, far, near, ground, path;  // of the sky, of the hills, of where one walks
    std::vector<std::string> things;           // what stands there, by glyph
};

// Draws what stands in a land, by its glyph.
using Stand = std::function<void(const std::string& thing, Vec2 foot, float size, Color haze, float pale)>;

// With the colours and things of that land; without one, in the light of an hour.
void DrawLandscape(Picture& picture, std::string_view name, const Land* land, const Stand& draw);

constexpr float layerPivotHeight = 800;  // of a tile below the place where it is put

// One of "back", "third", "second", "first", "front". The tile goes on at its other side, and is clear above.
void DrawLandscapeLayer(Picture& picture, std::string_view layer, const Land& land, std::uint32_t seed,
                        const Stand& draw);

}  // namespace engine
