// Draws effects that have no file as a series of pictures, from a flash to a ring under a character's feet. The words
// of an effect's name choose its look, by the "effect" lines of content/art.rules.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/draw/Sprite.h"

namespace engine {

struct Effect {
    std::string kind;  // name of its painter in Effects.cpp
    Color color;
    float seconds = 1;                   // duration of the whole series
    int count = 8;                       // number of pictures
    bool loops = false, stands = false;  // stands: above its position, else centred there
    bool general = false;                // if the played motion's name means an effect, that one is shown instead

    static std::optional<Effect> FindByName(std::string_view name);  // none if the name means no effect
    static std::optional<Effect> Sheet(std::string_view name);       // the same for a sheet of numbered pictures
    Sprite Picture(int index) const;
    void Paint(engine::Picture& picture, float progress) const;  // the moment `progress` (0 to 1), filling the picture
};

}  // namespace engine
