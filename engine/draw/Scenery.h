// Draws landscapes by code, for those that have no picture file: whole pictures, and the tiles of a stage's layers,
// which move past the camera.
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
    bool underground = false;                  // no clouds
};

// Draws a thing of a landscape by its glyph. `pale` (0 to 1) is how much it fades into `haze`.
using Stand = std::function<void(const std::string& thing, Vec2 foot, float size, Color haze, float pale)>;

// Draws a whole landscape with the colours and things of `land`. If that is null, draws a wood at a time of day that
// follows from the name.
void DrawLandscape(Picture& picture, std::string_view name, const Land* land, const Stand& draw);

// Draws what lies faintly along the foot of a large window: hills of this colour, pines with lanterns, a castle far
// off.
void DrawWindowFoot(Picture& picture, Color color, const Stand& draw);

constexpr float layerPivotHeight = 800;  // units from the lower edge of a tile to its pivot

// Draws a tile of a stage's layer: "back", "third", "second", "first" or "front". Its left and right edges fit
// together. All layers but "back" are transparent above the ground.
void DrawLandscapeLayer(Picture& picture, std::string_view layer, const Land& land, std::uint32_t seed,
                        const Stand& draw);

// Draws what lies on flat ground, to be shown over a plain colour: "slabs" of stone, or the tufts and stones of "grass"
// and "sand", which are smaller at the far edge. Its left and right edges fit together, those of slabs also above and
// below.
void DrawGroundCover(Picture& picture, std::string_view kind, std::uint32_t seed);

}  // namespace engine
