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
    bool loops = false, stands = false;  // stands: drawn above its position, else centred on it
    // For a figure that plays animations: if the name of the animation means an effect, too, that effect is shown
    // instead.
    bool general = false;

    static std::optional<Effect> FindByName(std::string_view name);  // empty if the name means no effect
    static std::optional<Effect> Sheet(std::string_view name);       // the same for a sheet of numbered pictures
    Sprite Picture(int index) const;
    void Paint(engine::Picture& picture, float progress) const;  // draws the effect at `progress`, from 0 to 1
};

}  // namespace engine
