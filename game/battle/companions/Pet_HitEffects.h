// A companion's spark that does not go out: it burns a share of the monster's whole health each second, until one of
// them has fallen.
#pragma once
#include "game/core/Game.h"

class EnemyControlEvent;
class EnemyInfo;
class Pet_Info;

class Pet_HitEffects : public Component {
public:
    // If the spark of this companion is such a one. In every game; only its owner's knows who strikes, and tells the
    // damage.
    static void Light(EnemyControlEvent& monster, SkeletonAnimation& spark, const std::string& companionName,
                      const Ref<Node>& striker);

    void OnFrame() override;

private:
    Ref<EnemyInfo> burning;
    Ref<Pet_Info> by;
    float share = 0, secondsUntilNextBurn = 0;
    bool burns = false, tells = false;
};
