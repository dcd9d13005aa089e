#include "game/multiplayer/Copies.h"

#include "engine/skeleton/SkeletonAnimation.h"

std::string Copies::TileOf(const Node& root) {
    for (Ref<Node> above = root.Parent(); above; above = above->Parent())
        if (above->name.starts_with("FirstLayer")) return above->name;
    return "";
}

void Copies::Play(SkeletonAnimation& figure, const std::string& motion, float speed, bool loop, bool again) {
    auto* state = figure.State();
    if (!state || motion.empty() || !state->data->FindAnimation(motion)) return;
    auto* now = state->Current(0);
    bool over = again && !loop && now && now->complete;
    if (!figure.Plays(motion) || over) {
        constexpr float blend = .2f;
        state->Set(0, motion, loop, blend);
    }
    state->timeScale = speed;
}
