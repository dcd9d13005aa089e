// Generates figures that have no file: build, size, weapon, colours and motions follow from the name.
#pragma once
#include <memory>
#include <string_view>

#include "engine/skeleton/Skeleton.h"

namespace engine {

class Figures {
public:
    static std::shared_ptr<SkeletonData> Make(std::string_view name);
    static std::shared_ptr<SkeletonData> MakeEffectFigure(std::string_view name);  // null if the name means no effect
    // Seconds that a motion must take, as the game's rules depend on it; 0: any time. Set by the game.
    static inline float (*lasts)(std::string_view motion) = nullptr;
    // Returns the picture of a piece of clothing for a slot. Its colours follow from the name of its atlas.
    static Sprite Dress(std::string_view slot, std::string_view atlas);
};

}  // namespace engine
