// Stand-ins for figures without a file: build, size, weapon and colours follow from the name, and so do the motions.
#pragma once
#include <memory>
#include <string_view>

#include "engine/skeleton/Skeleton.h"

namespace engine {

class Figures {
public:
    static std::shared_ptr<SkeletonData> Make(std::string_view name);
    static std::shared_ptr<SkeletonData> MakeEffectFigure(std::string_view name);  // none for a creature
    // How many seconds a motion shall take, where rules depend on it; 0: as it comes.
    static inline float (*lasts)(std::string_view motion) = nullptr;
    // A piece of dress by the name of its atlas: what it shows follows from the slot, its colours from the name.
    static Sprite Dress(std::string_view slot, std::string_view atlas);
};

}  // namespace engine
