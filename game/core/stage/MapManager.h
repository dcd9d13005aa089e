// Which land a map shows. There is land for fewer maps than there are, so later ones lie in an earlier one's.
#pragma once
#include <string>

#include "engine/draw/Sprite.h"

struct MapManager {
    enum class ELayer { FIRST, SECOND, THIRD, BACK, FRONT, END };  // as a stage rolls them past

    static int ArtNumber(int map);  // maps count from 1
    static std::string GetMapBundleURL(int artNumber);
    static engine::Sprite GetLayerSprite(ELayer layer, int map);
    static engine::Sprite GetMapBackground(int map);
};
