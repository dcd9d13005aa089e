// One picture of a skill's effect: it appears at its time, moves or grows, and vanishes.
#pragma once
#include "game/core/Game.h"

class SkillPart : public Component {
public:
    float at = 0, lasts = .4f;  // seconds: when it appears, and how long it stays
    Vec2 fly;                   // how far it moves in that time
    float grow = 1, spin = 0;   // factor of its size at the end; degrees that it turns

    void OnEnabled() override;
    void OnFrame() override;

private:
    void Show(bool on);
    Ref<SkeletonAnimation> figure;
    Vec3 place, size, turned;
    float ageSeconds = 0;
    bool knowsStart = false;  // `place`, `size` and `turned` are as its template has set them
    bool shown = false;
};
