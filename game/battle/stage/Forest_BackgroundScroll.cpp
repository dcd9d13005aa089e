#include "game/battle/stage/Forest_BackgroundScroll.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/Ready.h"
#include "game/battle/stage/ScrollingScript.h"
#include "game/core/stage/MapManager.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"

using namespace GameInformation;

FIELDS(Forest_BackgroundScroll, Component)

static int LandOf(const std::string& map) {  // number of the map's landscape; "Map12" is the twelfth map
    return MapManager::ArtNumberOfMap(std::max(1, map.size() > 3 ? ToIntOr0(map.substr(3)) : 1));
}

static std::string PicturePrefix() {
    auto land = Mode::Now().land;
    return land ? land() : std::to_string(LandOf(map)) + "_";
}

static std::vector<Sprite> Land() {  // the landscape's pictures, from the sky to the foreground
    std::string prefix = PicturePrefix();
    bool boss = prefix.starts_with("BossMap"), temple = boss || prefix == "Temple";
    const char* bundle = boss ? "mapbossbundle" : "";
    std::vector<Sprite> land;
    for (auto [name, ofTemple] : {std::pair("back layer", "BackLayer"),
                                  {"3rd layer", "3rdLayer"},
                                  {"2nd layer", "2ndLayer"},
                                  {"1st layer", "1stLayer"},
                                  {"front layer", "FrontLayer"}})
        land.push_back(Sprites::Find(bundle, prefix + (temple ? ofTemple : name)));
    return land;
}

// These are the largest pictures of a fight, so they load during the loading screen.
static const bool ready = Ready::Add([](Ready& ready) {
    for (auto& row : Land()) ready.Picture(row);
});

void Forest_BackgroundScroll::OnFirstFrame() {
    auto ground = ScrollingScript::Instance();
    if (!ground) return;
    if (auto build = Mode::Now().build) build(*ground->FirstLayer);
    auto& rows = ground->layer;
    const List<Ref<Node>>* dressed[] = {&rows.BackLayer, &rows.ThirdLayer, &rows.SecondLayer, &rows.FirstLayer,
                                        &rows.FrontLayer};
    std::vector<Sprite> land = Land();
    for (std::size_t i = 0; i < land.size(); i++)
        for (auto& tile : *dressed[i])
            for (Node* picture : tile->Children())
                if (picture->name == "Land") picture->Get<SpriteRenderer>()->sprite = land[i];
}
