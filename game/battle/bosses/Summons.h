// Bosses that call others into the fight, and those whom they call: these count for no wave, and go with their caller.
#pragma once
#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"

class Summoner : public EnemyControlEvent_StageBoss {
public:
    std::string summons;  // whom it calls

    void EnemyDyingAnim() override;

protected:
    List<Ref<Node>> Called() const;  // who still stands of them
    void Call(int attackMin, int attackMax, float ahead);
};

class Summoned : public EnemyControlEvent_StageBoss {
public:
    std::string firstMotion = "Summon", lastMotion = "Dying";

    void OnFirstFrame() override;
    void EnemyDyingAnim() override;

protected:
    Task Enter(std::string motion);
    Task Leave();
    bool hasEntered = false;
    bool IsBusy() override { return !hasEntered || EnemyControlEvent_StageBoss::IsBusy(); }
};
