#include "game/core/stage/MapManager.h"

int MapManager::ArtNumberOfMap(int map) {
    constexpr int lastWithOwnArt = 95;
    if (map <= lastWithOwnArt) return map;
    if (map <= 165) return map - 70;   // 96 looks like 26
    if (map <= 195) return map - 100;  // 166 looks like 66
    return map - 150;                  // 196 looks like 46
}

std::string MapManager::GetMapBundleURL(int artNumber) {
    if (artNumber < 5) return "worldmapbundle";
    if (artNumber < 10) return "worldmap5to9bundle";
    if (artNumber < 14) return "stagemapbundle";
    if (artNumber >= 97) return "stagemap97to100bundle";
    if (artNumber >= 30 && artNumber < 33) return "stagemap30to32bundle";
    // Each bundle has the pictures of four landscapes.
    int first = artNumber < 30 ? 14 + (artNumber - 14) / 4 * 4 : 33 + (artNumber - 33) / 4 * 4;
    return "stagemap" + std::to_string(first) + "to" + std::to_string(first + 3) + "bundle";
}

engine::Sprite MapManager::GetLayerSprite(ELayer layer, int map) {
    constexpr const char* names[] = {"_1st layer", "_2nd layer", "_3rd layer", "_back layer", "_front layer"};
    int art = ArtNumberOfMap(map);
    return engine::Sprites::Find(GetMapBundleURL(art), std::to_string(art) + names[int(layer)]);
}

engine::Sprite MapManager::GetMapBackground(int map) {
    int art = ArtNumberOfMap(map);
    return engine::Sprites::Find(GetMapBundleURL(art), "WorldMapBackground_" + std::to_string(art));
}
engine::Sprite MapManager::GetMapCard(int map) {
    int art = ArtNumberOfMap(map);
    return engine::Sprites::Find(GetMapBundleURL(art), "WorldMapCard_" + std::to_string(art));
}
