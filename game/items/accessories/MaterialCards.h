// What is used up for an accessory flares up, and the accessory with it; with a charm it shines before the outcome.
#pragma once
#include "game/core/runtime/Singleton.h"

class AccessoryNormalUpgradeAnimation : public Single<AccessoryNormalUpgradeAnimation> {
public:
    List<Ref<Node>> materialLights;  // one a place
    Ref<Node> mainLight;

    Task AnimationUpdate(int materials);
    Task PlayCharmAnimation();
};
