// A spark, smoke or flash that plays once and is free again.
#pragma once
#include "game/core/Game.h"

class HitEffectsTimer : public Component {
public:
    // None if there is no such effect.
    static Ref<SkeletonAnimation> Show(const std::string& name, const std::string& motion, Vec3 at);

    void BounceSmokeAnim(const std::string& animName);  // hides it after this motion
    void HideIn(float seconds);

private:
    Task HideAfter(float seconds);
};
