#include "engine/world/HitBoxTrack.h"

#include "engine/core/Time.h"

namespace engine {

RECORD(HitWindow, animation, from, to, at, bone)
FIELDS(HitBoxTrack, Component, box, figure, windows)

int HitBoxTrack::CurrentHitWindowIndex() {
    SkeletonAnimation* shown = figure.Get();
    SkeletonState* state = shown ? shown->State() : nullptr;
    auto* playing = state ? state->Current(0) : nullptr;
    if (!playing) {
        lastAnimation = nullptr;
        return -1;
    }
    const Animation& animation = *playing->animation;
    float part = animation.length > 0 ? playing->time / animation.length : 1;
    float before = lastAnimation == &animation && part >= seen ? seen : -1;
    lastAnimation = &animation;
    seen = part;
    int due = -1, i = 0;
    for (auto& window : windows) {
        // A short window can open and close between two frames.
        bool now = part >= window.from && (part < window.to || before < window.from);
        if (now && animation.name.find(window.animation) != std::string::npos) due = i;
        i++;
    }
    return due;
}

void HitBoxTrack::OnFixedStep() {
    bool first = looked != Time::frame;  // figures move once a frame, not in each step
    looked = Time::frame;
    if ((!first && open < 0 && currentHitWindowIndex < 0) || !box) return;
    if (!figure) figure = node->GetInParents<SkeletonAnimation>();
    if (first) currentHitWindowIndex = CurrentHitWindowIndex();
    // Moves the box out of reach for one step before the next hit, so that its targets first see it leave.
    if (open >= 0 && currentHitWindowIndex != open) {
        box->node->SetPosition({1e5f, 1e5f, 0});
        open = -1;
        return;
    }
    if (currentHitWindowIndex < 0) {
        if (box->IsEnabled()) box->SetEnabled(false);
        return;
    }
    auto& window = windows[currentHitWindowIndex];
    Vec3 base = window.bone.empty() ? figure->node->Position() : figure->BonePosition(window.bone);
    box->node->SetPosition(base +
                           figure->node->World().Turn({figure->flipX ? window.at.x : -window.at.x, window.at.y}));
    box->SetEnabled(true);
    open = currentHitWindowIndex;
}

}  // namespace engine
