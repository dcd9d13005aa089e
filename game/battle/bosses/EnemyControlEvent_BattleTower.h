// A boss of the battle tower: it strikes or uses a skill as a coin falls, its strongest ready one first, and no blow
// moves it.
#pragma once
#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"

class EnemyControlEvent_BattleTower : public EnemyControlEvent_StageBoss {
public:
    void OnCreated() override;
    void OnFixedStep() override;

protected:
    int NextSkill() override;
    int ChooseAttack() override { return 0; }
    float AttackReach() override { return EnemyControlEvent::AttackReach(); }
    std::string SkillMotion(int skill) const override;
};
