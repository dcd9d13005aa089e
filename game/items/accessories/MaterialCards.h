// Lights that play before the result of an accessory's upgrade. An upgrade with materials lights up the materials and
// the accessory, an upgrade with a charm only the accessory.
#pragma once
#include "game/core/runtime/Singleton.h"

class AccessoryNormalUpgradeAnimation : public Single<AccessoryNormalUpgradeAnimation> {
public:
    List<Ref<Node>> materialLights;  // one for each material slot
    Ref<Node> mainLight;

    Task AnimationUpdate(int materials);
    Task PlayCharmAnimation();
};
