// Bosses that summon monsters, and the summoned monsters: these belong to no wave of the stage, and disappear when
// their boss dies.
#pragma once
#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"

class Summoner : public EnemyControlEvent_StageBoss {
public:
    std::string summons;  // name of the template of the monsters

    void EnemyDyingAnim() override;

protected:
    List<Ref<Node>> Called() const;                        // the summoned monsters that still stand
    void Call(int attackMin, int attackMax, float ahead);  // `ahead`: how far to the right of the boss; below 0: left
};

class Summoned : public EnemyControlEvent_StageBoss {
public:
    std::string firstMotion = "Summon", lastMotion = "Dying";

    void OnFirstFrame() override;
    void EnemyDyingAnim() override;

protected:
    Task Enter(std::string motion);
    Task Leave();
    bool hasFinishedEntrance = false;
    bool IsBusy() override { return !hasFinishedEntrance || EnemyControlEvent_StageBoss::IsBusy(); }
};
