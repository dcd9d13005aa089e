// Stand-ins for art that is not there yet: what a sprite's name and bundle say decides how it is drawn.
// content/art.rules
#pragma once
#include <memory>
#include <string_view>

namespace engine {

struct SpriteInfo;

class ArtRules {
public:
    static std::unique_ptr<SpriteInfo> Draw(std::string_view bundle, std::string_view name);
};

}  // namespace engine
