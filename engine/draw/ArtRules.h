// Draws pictures for sprites that have no file. The rules in content/art.rules choose the look by the sprite's name and
// bundle.
#pragma once
#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"

namespace engine {

struct Picture;
struct SpriteInfo;

struct CreatureLook {  // how a creature looks; drawn by engine/skeleton/Creatures.cpp
    static constexpr std::string_view builds[] = {"beast",  "slime", "flyer", "golem", "robed",
                                                  "spirit", "fish",  "snake", "stone"};
    static constexpr std::string_view allTraits[] = {
        "antlers",  "axe",   "beak",   "beard",    "bird",    "blade", "bow",  "brush", "cap",    "crown",
        "crystals", "ears",  "face",   "feathers", "feelers", "flame", "flat", "hair",  "hat",    "heads",
        "helmet",   "heron", "horns",  "hump",     "leaf",    "mane",  "moth", "owl",   "scythe", "shell",
        "skull",    "snout", "spikes", "stripes",  "tusks",   "wings", "wood"};
    static bool IsTrait(std::string_view word) { return std::ranges::find(allTraits, word) != std::end(allTraits); }

    std::string build;
    Color color = Clear;  // Clear: a color that follows from the name
    float size = 1;
    std::vector<std::string> traits;
};

class ArtRules {
public:
    static CreatureLook FindCreatureLook(std::string_view name);  // `build` is empty if no rule fits
    enum class PortraitPart { WholeFigure, Face };                // a face with the shoulders
    // Draws the character or creature of that name.
    static inline void (*portrait)(Picture& picture, const std::string& figure, PortraitPart part) = nullptr;
    // The color of a piece of equipment where a figure wears it. `part` is "cloth", "second", "blade" or "feather".
    static inline Color (*worn)(std::string_view thing, const std::string& part) = nullptr;
    static std::unique_ptr<SpriteInfo> Draw(std::string_view bundle, std::string_view name);
    static bool HasBundledSprite(
        std::string_view bundle,
        std::string_view name);  // whether a loaded bundle has the sprite, so that no rule draws it
};

}  // namespace engine
