#include "game/multiplayer/RemoteCopies.h"

#include <cmath>

#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ScrollingScript.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"

bool RemoteCopies::SceneHasTiles() {
    return GameInformation::IsStage(GameInformation::SceneName) || Mode::Now().isGuildWar;
}

std::string RemoteCopies::TileNameOf(const Node& root) {
    for (Ref<Node> above = root.Parent(); above; above = above->Parent())
        if (above->name.starts_with("FirstLayer")) return above->name;
    return "";
}

RemoteCopies::TilePosition RemoteCopies::TilePositionOf(const Node& root) {
    Vec3 at = root.Position();
    auto ground = ScrollingScript::Instance();
    if (!ground || ground->layer.FirstLayer.empty() ||
        GameInformation::forestType == GameInformation::ForestType::TEMPLE)
        return {"", at};
    auto& tiles = ground->layer.FirstLayer;
    auto nearest = std::min_element(tiles.begin(), tiles.end(), [&](auto& a, auto& b) {
        return std::abs(a->Position().x - at.x) < std::abs(b->Position().x - at.x);
    });
    Ref<Node> height = (*nearest)->ChildCount() ? (*nearest)->Child(0) : *nearest;
    return {(*nearest)->name, height->ToLocal(at)};
}

void RemoteCopies::Play(SkeletonAnimation& figure, const std::string& motion, float speed, bool loop,
                        bool restartIfOver) {
    auto* state = figure.State();
    if (!state || motion.empty() || !state->data->FindAnimation(motion)) return;
    auto* now = state->Current(0);
    bool over = restartIfOver && !loop && now && now->complete;
    if (!figure.IsPlaying(motion) || over) {
        constexpr float blend = .2f;
        state->Set(0, motion, loop, blend);
    }
    state->timeScale = speed;
}

void RemoteCopies::ShowLine(SkeletonAnimation& character, bool isConnected) {
    constexpr Color grey{.75f, .75f, .8f, 1};
    character.tint = isConnected ? White : grey;
}

bool RemoteCopies::IsOnScreen(const Node& body) {
    Ref<Camera> camera = Camera::Main();
    Box seen = camera ? camera->VisibleArea() : Box{};
    float x = body.Position().x;
    return x > seen.left && x < seen.right;
}

std::string RemoteCopies::RankText(int rank) {
    std::string place = Localization::Localize("win_place");
    bool hasRoom = place.find("{0}") != place.npos;  // some languages have the number inside the text, others before it
    return hasRoom ? Format(place, rank) : std::to_string(rank) + place;
}
