#include "game/battle/stage/Forest_BackgroundScroll.h"

#include "engine/data/Format.h"
#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "game/battle/stage/ScrollingScript.h"
#include "game/core/records/DailyDungeonData.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/modes/worldmap/MapManager.h"

using namespace GameInformation;

FIELDS(Forest_BackgroundScroll, Component)

static int LandOf(const std::string& map) {  // "Map12" is the twelfth
    return MapManager::ArtNumber(std::max(1, map.size() > 3 ? ToIntOr0(map.substr(3)) : 1));
}

static std::string Prefix() {
    constexpr int days[] = {8, 9, 10, 1, 11, 6}, equipment = 8;
    if (SceneName == "ForestBoss") return "BossMap1 Graveyard ";
    switch (forestType) {
        case ForestType::TEMPLE:
        case ForestType::BOSSRAID:
        case ForestType::BATTLETOWER:
        case ForestType::DESPAIRTOWER:
        case ForestType::OCCUPATION:
            return "Temple";
        case ForestType::EQUIPMENT:
            return std::to_string(equipment) + "_";
        case ForestType::DAILYDUNGEON:
            return std::to_string(days[std::clamp(DailyDungeonData::Instance().selectDay, 1, 6) - 1]) + "_";
        default:
            return std::to_string(LandOf(map)) + "_";
    }
}

static void BuildChaosGate(Node& row) {
    for (auto [name, x] : {std::pair("ChaosGate Castle", 4.f), {"ChaosGate Map", 64.2f}, {"ChaosGate_Portal", 95.f}})
        if (auto pattern = Templates::Find(name)) {
            Ref<Node> built = pattern->Copy(&row);
            built->SetLocalPosition({x, 0, 0});
            built->SetActive(true);
        }
}

void Forest_BackgroundScroll::OnFirstFrame() {
    auto ground = ScrollingScript::Instance();
    if (!ground) return;
    if (forestType == ForestType::CHAOSGATE) BuildChaosGate(*ground->FirstLayer);
    std::string prefix = Prefix();
    bool boss = prefix.starts_with("BossMap"), temple = boss || prefix == "Temple";
    auto& rows = ground->layer;
    const std::tuple<List<Ref<Node>>&, const char*, const char*> dress[] = {
        {rows.BackLayer, "back layer", "BackLayer"},
        {rows.ThirdLayer, "3rd layer", "3rdLayer"},
        {rows.SecondLayer, "2nd layer", "2ndLayer"},
        {rows.FirstLayer, "1st layer", "1stLayer"},
        {rows.FrontLayer, "front layer", "FrontLayer"}};
    for (auto& [tiles, name, ofTemple] : dress) {
        Sprite land = Sprites::Find(boss ? "mapbossbundle" : "", prefix + (temple ? ofTemple : name));
        for (auto& tile : tiles)
            for (Node* picture : tile->Children())
                if (picture->name == "Land") picture->Get<SpriteRenderer>()->sprite = land;
    }
}
