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
    // Set by the game, whose rules depend on the length of some motions. Returns the seconds that a motion must take,
    // or 0 if it may take any time.
    static inline float (*lasts)(std::string_view motion) = nullptr;
    // Returns the picture of a piece of clothing for a slot. Its colours follow from the name of its atlas.
    static Sprite Dress(std::string_view slot, std::string_view atlas);
};

}  // namespace engine
