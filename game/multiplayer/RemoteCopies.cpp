#include "game/multiplayer/RemoteCopies.h"

#include <cmath>

#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/FollowLayer.h"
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
    auto field = ScrollingScript::Instance();
    const bool hasTiles =
        field && !field->layer.FirstLayer.empty() && GameInformation::forestType != GameInformation::ForestType::TEMPLE;
    if (!hasTiles) return {"", at};
    auto& tiles = field->layer.FirstLayer;
    auto nearest = std::min_element(tiles.begin(), tiles.end(), [&](auto& a, auto& b) {
        return std::abs(a->Position().x - at.x) < std::abs(b->Position().x - at.x);
    });
    Ref<Node> ground = (*nearest)->ChildCount() ? (*nearest)->Child(0) : *nearest;  // the lowest of a tile's heights
    return {(*nearest)->name, ground->ToLocal(at)};
}

void RemoteCopies::Play(SkeletonAnimation& figure, const std::string& motion, const HowToPlay& how) {
    auto* state = figure.State();
    if (!state || motion.empty() || !state->data->FindAnimation(motion)) return;
    auto* now = state->Current(0);
    const bool isOver = !how.loop && now && now->complete;
    if (!figure.IsPlaying(motion) || (how.restartIfOver && isOver)) {
        constexpr float blendSeconds = .2f;
        state->Set(0, motion, how.loop, blendSeconds);
    }
    state->timeScale = how.speed;
}

void RemoteCopies::PutOnTile(Ref<Node> root, const std::string& tile) {
    constexpr int first = 0;
    FollowLayerManager::Run(root, first, tile);
}

void RemoteCopies::ShowIfConnected(SkeletonAnimation& character, bool isConnected) {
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
    // Some languages have the number inside the text, others before it.
    const bool hasPlaceholder = place.find("{0}") != place.npos;
    return hasPlaceholder ? Format(place, rank) : std::to_string(rank) + place;
}
