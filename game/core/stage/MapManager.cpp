#include "game/core/stage/MapManager.h"

int MapManager::ArtNumber(int map) { return map < 96 ? map : map < 166 ? map - 70 : map < 196 ? map - 100 : map - 150; }

std::string MapManager::GetMapBundleURL(int art) {
    if (art < 5) return "worldmapbundle";
    if (art < 10) return "worldmap5to9bundle";
    if (art < 14) return "stagemapbundle";
    if (art >= 97) return "stagemap97to100bundle";
    if (art >= 30 && art < 33) return "stagemap30to32bundle";
    int first = art < 30 ? 14 + (art - 14) / 4 * 4 : 33 + (art - 33) / 4 * 4;  // four lands a bundle
    return "stagemap" + std::to_string(first) + "to" + std::to_string(first + 3) + "bundle";
}

engine::Sprite MapManager::GetLayerSprite(ELayer layer, int map) {
    constexpr const char* names[] = {"_1st layer", "_2nd layer", "_3rd layer", "_back layer", "_front layer"};
    int art = ArtNumber(map);
    return engine::Sprites::Find(GetMapBundleURL(art), std::to_string(art) + names[int(layer)]);
}

engine::Sprite MapManager::GetMapBackground(int map) {
    int art = ArtNumber(map);
    return engine::Sprites::Find(GetMapBundleURL(art), "WorldMapBackground_" + std::to_string(art));
}
