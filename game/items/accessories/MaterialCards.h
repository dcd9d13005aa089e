// Lights that play before the result of an accessory's upgrade: on the materials and the accessory, or with a charm on
// the accessory alone.
#pragma once
#include "game/core/runtime/Singleton.h"

class AccessoryNormalUpgradeAnimation : public Single<AccessoryNormalUpgradeAnimation> {
public:
    List<Ref<Node>> materialLights;  // one for each material slot
    Ref<Node> mainLight;

    Task AnimationUpdate(int materials);
    Task PlayCharmAnimation();
};
