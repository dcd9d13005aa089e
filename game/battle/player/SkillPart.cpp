#include "game/battle/player/SkillPart.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"

FIELDS(SkillPart, Component, at, lasts, fly, grow, spin)

void SkillPart::OnEnabled() {
    figure = node->Get<SkeletonAnimation>();
    if (!knowsStart) {  // it is used again and again, and begins each time as in its template
        knowsStart = true;
        place = node->LocalPosition();
        size = node->LocalScale();
        turned = node->LocalRotation();
    }
    ageSeconds = 0;
    Show(false);
}

void SkillPart::Show(bool on) {
    shown = on;
    figure->SetEnabled(on);
    if (!on) return;
    figure->SetAnimationName("");  // so that it also starts again
    figure->SetAnimationName("comes");
    if (!figure->loop) figure->timeScale = figure->Duration("comes") / lasts;
}

void SkillPart::OnFrame() {
    ageSeconds += Time::delta;
    bool due = ageSeconds >= at && ageSeconds < at + lasts;
    if (due != shown) Show(due);
    if (!due) return;
    float part = (ageSeconds - at) / lasts, large = 1 + (grow - 1) * part;
    node->SetLocalPosition({place.x + fly.x * part, place.y + fly.y * part, place.z});
    node->SetLocalScale({size.x * large, size.y * large, 1});
    node->SetLocalRotation({0, 0, turned.z + spin * part});
}
