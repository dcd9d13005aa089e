// The pictures of each map's landscape. There are fewer landscapes than maps, so later maps use those of earlier ones.
#pragma once
#include <string>

#include "engine/draw/Sprite.h"

struct MapManager {
    enum class ELayer { FIRST, SECOND, THIRD, BACK, FRONT, END };  // the pictures that scroll past in a stage

    static int ArtNumberOfMap(int map);  // maps count from 1
    static std::string GetMapBundleURL(int artNumber);
    static engine::Sprite GetLayerSprite(ELayer layer, int map);
    static engine::Sprite GetMapBackground(int map);
    static engine::Sprite GetMapCard(int map);  // the same landscape, small
};
