// A spark, smoke or flash that plays once. Then the pool can use it again.
#pragma once
#include "game/core/Game.h"

class HitEffectsTimer : public Component {
public:
    // Plays the effect of this name. Throws if there is no template for it, not even a general one.
    static Ref<SkeletonAnimation> Show(const std::string& name, const std::string& motion, Vec3 at);

    void BounceSmokeAnim(const std::string& animName);  // hides the effect when this motion is over
    void ScheduleHiding(float seconds);

private:
    Task WaitAndHide(float seconds);
};
