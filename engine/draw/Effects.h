// Effects without a file: series of pictures for what is no creature and no thing, from a flash to the ring under one's
// feet. The words of a name decide, by the "effect" lines of content/art.rules.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/draw/Sprite.h"

namespace engine {

struct Effect {
    std::string kind;  // its painter in Effects.cpp
    Color color;
    float seconds = 1;                   // for all of them
    int count = 8;                       // pictures
    bool loops = false, stands = false;  // stands: on the ground, else around its middle
    bool general = false;                // the motion that is asked for says more than the name

    static std::optional<Effect> FindByName(std::string_view name);  // none for what is something else
    static std::optional<Effect> Sheet(std::string_view name);       // the same for a sheet of numbered pictures
    Sprite Picture(int index) const;
    void Paint(engine::Picture& picture, float progress) const;  // 0..1 of it, over all of a picture
};

}  // namespace engine
