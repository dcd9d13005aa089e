// A boss of the battle tower: it strikes or uses a skill as a coin falls, its strongest ready one first, and no blow
// moves it.
#pragma once
#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"

class EnemyControlEvent_BattleTower : public EnemyControlEvent_StageBoss {
public:
    static inline const List<std::string> TwoSkillBossRaid{"Demon_Kid"};  // know two skills of the three

    void OnCreated() override;
    void OnEnabled() override;
    void OnFixed() override;

protected:
    Choice Choose() override;
    float Reach() override { return EnemyControlEvent::Reach(); }
    std::string SkillMotion(int skill) const override;
};
