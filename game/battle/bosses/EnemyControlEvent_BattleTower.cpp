#include "game/battle/bosses/EnemyControlEvent_BattleTower.h"

#include "game/battle/rules/Chance.h"

FIELDS(EnemyControlEvent_BattleTower, EnemyControlEvent_StageBoss)

void EnemyControlEvent_BattleTower::OnCreated() {
    EnemyControlEvent_StageBoss::OnCreated();
    skillCooldown = 20;
}

void EnemyControlEvent_BattleTower::OnFixedStep() {
    heightTolerance = targetObj && root->Position().x < targetObj->Position().x ? .6f : .5f;
    EnemyControlEvent_StageBoss::OnFixedStep();
}

int EnemyControlEvent_BattleTower::NextSkill() {
    constexpr int none = -1;
    const bool strikes = !Chance::RandomInt(0, 1);
    if (strikes) return none;
    int best = SkillCount() - 1;
    while (best >= 0 && skills[std::size_t(best)].cooldown > 0) best--;
    return best;
}

std::string EnemyControlEvent_BattleTower::SkillMotion(int skill) const {
    return skill == 1 ? "AOE" : EnemyControlEvent_StageBoss::SkillMotion(skill);
}
