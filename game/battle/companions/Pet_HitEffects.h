// A flame that some companions' hits leave on a monster: it costs a share of the monster's full health each second,
// until the monster or the companion is dead.
#pragma once
#include "game/core/Game.h"

class EnemyControlEvent;
class EnemyInfo;
class Pet_Info;

class Pet_HitEffects : public Component {
public:
    // Lights the flame if this companion's spark is one. Every game calls this; only the owner's game gives `striker`,
    // and sends the damage.
    static void Light(EnemyControlEvent& monster, SkeletonAnimation& spark, const std::string& companionName,
                      const Ref<Node>& striker);

    void OnFrame() override;

private:
    Ref<EnemyInfo> burning;
    Ref<Pet_Info> by;
    float share = 0, secondsUntilNextBurn = 0;
    bool burns = false, tells = false;
};
