// A flame that some companions' hits leave on a monster: it costs a share of the monster's full health each second,
// until the monster or the companion is dead.
#pragma once
#include "game/core/Game.h"

class EnemyControlEvent;
class EnemyInfo;
class Pet_Info;

class Pet_HitEffects : public Component {
public:
    // Makes `spark` a flame that burns on the monster, if it is the spark of a companion whose hits burn. Every
    // player's game calls this; only the game of the companion's owner passes `striker`, and only there the flame does
    // damage.
    static void Light(EnemyControlEvent& monster, SkeletonAnimation& spark, const std::string& companionName,
                      const Ref<Node>& striker);

    void OnFrame() override;

private:
    Ref<EnemyInfo> burning;
    Ref<Pet_Info> by;
    float share = 0, secondsUntilNextBurn = 0;
    bool burns = false, doesDamage = false;
};
