#include "game/battle/bosses/EnemyControlEvent_BattleTower.h"

#include "game/battle/rules/Chance.h"

FIELDS(EnemyControlEvent_BattleTower, EnemyControlEvent_StageBoss)

void EnemyControlEvent_BattleTower::OnCreated() {
    EnemyControlEvent_StageBoss::OnCreated();
    skillCooldown = 20;
}

void EnemyControlEvent_BattleTower::OnFixed() {
    levelWith = targetObj && root->Position().x < targetObj->Position().x ? .6f : .5f;
    EnemyControlEvent_StageBoss::OnFixed();
}

void EnemyControlEvent_BattleTower::OnEnabled() {
    EnemyControlEvent_StageBoss::OnEnabled();
    for (std::size_t skill = 0; skill < 3; skill++) skills[skill].ready = true;
    if (TwoSkillBossRaid.Contains(node->name)) skills[2].ready = false;
}

EnemyControlEvent::Choice EnemyControlEvent_BattleTower::Choose() {
    int best = TwoSkillBossRaid.Contains(node->name) ? 1 : 0;
    while (best > 0 && !skills[std::size_t(best)].ready) best--;
    bool skill = Chance::Whole(0, 1);
    return {skill, skill ? best : 0};
}

std::string EnemyControlEvent_BattleTower::SkillMotion(int skill) const {
    return skill == 1 ? "AOE" : EnemyControlEvent_StageBoss::SkillMotion(skill);
}
