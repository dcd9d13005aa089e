#include "engine/world/HitBoxTrack.h"

namespace engine {

RECORD(HitWindow, animation, from, to, at, bone)
FIELDS(HitBoxTrack, Component, box, figure, windows)

void HitBoxTrack::OnFixed() {
    if (!box) return;
    if (!figure) figure = node->Get<SkeletonAnimation>();
    auto* playing = figure && figure->State() ? figure->State()->Current(0) : nullptr;
    const HitWindow* open = nullptr;
    for (auto& window : windows)
        if (playing && playing->animation->name.find(window.animation) != std::string::npos) {
            float part = playing->animation->length > 0 ? playing->time / playing->animation->length : 1;
            if (part >= window.from && part < window.to) open = &window;
        }
    if (open) {
        Vec3 base = open->bone.empty() ? figure->node->Position() : figure->BonePosition(open->bone);
        Vec3 way = figure->node->World().Turn({figure->flipX ? -open->at.x : open->at.x, open->at.y, 0});
        box->node->SetPosition(base + way);
        if (!box->Enabled()) box->SetEnabled(true);
        leaving = 0;
    } else if (box->Enabled()) {
        if (leaving++ == 0)
            box->node->SetPosition({1e5f, 1e5f, 0});
        else
            box->SetEnabled(false), leaving = 0;
    }
}

}  // namespace engine
