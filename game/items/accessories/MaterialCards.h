// What is used up for an accessory flares up, and the accessory with it; with a charm it shines before the outcome.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/runtime/Singleton.h"

class AccessoryNormalUpgradeAnimation : public Single<AccessoryNormalUpgradeAnimation> {
public:
    List<Ref<SkeletonAnimation>> MaterialSkeletonAnimation;  // one a place
    Ref<SkeletonAnimation> MainSkeletonAnimation;

    Task AnimationUpdate(int materials);
    Task Charmed();
};
