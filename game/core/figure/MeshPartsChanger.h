// Dresses a figure: what an item looks like follows from the name of its atlas.
#pragma once
#include "game/core/Game.h"

enum class OutfitPart { Shirt, Short, Gloves, Boots, Sword, Hair, Face, HeadGear, Back };

struct MeshPartsChanger {
    static void ChangeEquipment(Ref<SkeletonAnimation> skeleton, OutfitPart kind, std::string_view atlas);
};
