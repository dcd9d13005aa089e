#include "engine/world/HitBoxTrack.h"

#include "engine/core/Time.h"

namespace engine {

RECORD(HitWindow, animation, from, to, at, bone)
FIELDS(HitBoxTrack, Component, box, figure, windows)

int HitBoxTrack::FindDueWindow() {
    SkeletonState* state = figure ? figure->State() : nullptr;
    auto* playing = state ? state->Current() : nullptr;
    if (!playing) {
        lastAnimation = nullptr;
        return noWindow;
    }
    const Animation& animation = *playing->animation;
    float part = animation.length > 0 ? playing->time / animation.length : 1;
    bool hasBegunAgain = lastAnimation != &animation || part < lastPart;
    float before = hasBegunAgain ? -1 : lastPart;
    lastAnimation = &animation;
    lastPart = part;
    return FindOpenWindow(animation.name, before, part);
}

int HitBoxTrack::FindOpenWindow(const std::string& animation, float before, float now) const {
    int found = noWindow;
    for (int i = 0; i < windows.Count(); i++) {
        const HitWindow& window = windows[i];
        if (animation.find(window.animation) == std::string::npos) continue;
        // A short window can open and close between two frames.
        bool hasOpened = now >= window.from, wasClosedBefore = before < window.from;
        if (hasOpened && (now < window.to || wasClosedBefore)) found = i;
    }
    return found;
}

void HitBoxTrack::OnFixedStep() {
    bool isNewFrame = lastFrame != Time::frame;  // figures move once a frame, not in each step
    lastFrame = Time::frame;
    bool hasWork = isNewFrame || shownWindow != noWindow || dueWindow != noWindow;
    if (!hasWork || !box) return;
    if (!figure) figure = node->GetInParents<SkeletonAnimation>();
    if (isNewFrame) dueWindow = FindDueWindow();
    if (shownWindow != noWindow && dueWindow != shownWindow)
        MoveBoxOutOfReach();
    else if (dueWindow == noWindow)
        SwitchBoxOff();
    else
        HoldBoxAt(windows[dueWindow]);
}

// Lasts for one step before the next hit, so that the box's targets first see it leave.
void HitBoxTrack::MoveBoxOutOfReach() {
    constexpr float outOfReach = 1e5f;
    box->node->SetPosition({outOfReach, outOfReach, 0});
    shownWindow = noWindow;
}

void HitBoxTrack::SwitchBoxOff() {
    if (box->IsEnabled()) box->SetEnabled(false);
}

void HitBoxTrack::HoldBoxAt(const HitWindow& window) {
    Vec3 base = window.bone.empty() ? figure->node->Position() : figure->BonePosition(window.bone);
    float ahead = figure->flipX ? window.at.x : -window.at.x;  // figures look left unless they are flipped
    box->node->SetPosition(base + figure->node->World().Turn({ahead, window.at.y}));
    box->SetEnabled(true);
    shownWindow = dueWindow;
}

}  // namespace engine
