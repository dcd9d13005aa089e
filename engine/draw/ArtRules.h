// Stand-ins for art that is not there yet: what a sprite's name and bundle say decides how it is drawn.
// content/art.rules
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

struct CreatureRule {  // how one looks: engine/skeleton/Creatures.cpp
    static constexpr std::string_view builds[] = {"beast",  "slime", "flyer", "golem", "robed",
                                                  "spirit", "fish",  "snake", "stone"};
    static constexpr std::string_view allTraits[] = {
        "antlers", "beak",   "bird",  "blade", "brush",  "cap",    "crown", "ears",  "feelers",
        "flame",   "flat",   "hat",   "heads", "helmet", "horns",  "hump",  "leaf",  "mane",
        "moth",    "scythe", "shell", "skull", "snout",  "spikes", "tusks", "wings", "wood"};
    static bool IsTrait(std::string_view word) { return std::ranges::find(allTraits, word) != std::end(allTraits); }

    std::string build;
    Color color = Clear;  // none: from the name
    float size = 1;
    std::vector<std::string> traits;
};

class ArtRules {
public:
    static CreatureRule FindCreatureRule(std::string_view name);  // without a build if no rule fits
    // Of who has a figure: whole, or head and shoulders.
    static inline void (*portrait)(Picture& picture, const std::string& figure, bool face) = nullptr;
    // Of a thing as a figure wears it: "cloth", "second", "blade" or "feather".
    static inline Color (*worn)(std::string_view thing, const std::string& part) = nullptr;
    static std::unique_ptr<SpriteInfo> Draw(std::string_view bundle, std::string_view name);
    static bool HasRealArt(std::string_view bundle,
                           std::string_view name);  // a file has that sprite: nothing stands in
};

}  // namespace engine
