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
    Color high, low, far, near, ground, path;  // sky, horizon, far and near hills, ground, path
    std::vector<std::string> things;           // glyphs of what stands there, like trees
};

// Draws a thing of a landscape by its glyph. `pale` (0 to 1) is how much it fades into `haze`.
using Stand = std::function<void(const std::string& thing, Vec2 foot, float size, Color haze, float pale)>;

// Draws the colours and things of that land. Without a land it draws a wood at a time of day that follows from the
// name.
void DrawLandscape(Picture& picture, std::string_view name, const Land* land, const Stand& draw);

constexpr float layerPivotHeight = 800;  // units from the lower edge of a tile to its pivot

// Draws a tile of a stage's layer: "back", "third", "second", "first" or "front". Its left and right edges fit
// together, and all but "back" are clear above the ground.
void DrawLandscapeLayer(Picture& picture, std::string_view layer, const Land& land, std::uint32_t seed,
                        const Stand& draw);

}  // namespace engine
