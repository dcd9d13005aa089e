// A boss of the battle tower: at random it strikes or uses a skill, the last one in its list that is ready. No hit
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
