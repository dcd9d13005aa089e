// Spirit Reaver draws his blows unevenly; from time to time comes the third one, wherever his clock finds him. Badly
// hurt he gets faster, and in the end hardly does anything but what hurts most.
#include "engine/core/Time.h"
#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"
#include "game/battle/spawn/EnemyInfo.h"

class SpiritReaver : public EnemyControlEvent_StageBoss {
public:
    void OnCreated() override;
    void OnFixed() override;

protected:
    Choice Choose() override;

private:
    float Left() const { return float(m_pEnemyInfo->tempEnemyHp / std::max(m_pEnemyInfo->origEnemyHp, 1.)); }
    double thirdAt = Time::now, skillAt = Time::now;
    bool isFaster = false;
};
FIELDS(SpiritReaver, EnemyControlEvent_StageBoss)

void SpiritReaver::OnCreated() {
    EnemyControlEvent_StageBoss::OnCreated();
    levelWith = .6f, skillCooldown = 1;  // his clock says when
}

void SpiritReaver::OnFixed() {
    constexpr float hurt = .6f;
    if (m_pEnemyInfo->tempEnemyHp > 0 && Left() <= hurt && !std::exchange(isFaster, true))
        enemyAttackSpeedTimescale *= 1.3f;
    EnemyControlEvent_StageBoss::OnFixed();
}

EnemyControlEvent::Choice SpiritReaver::Choose() {
    constexpr float raging = .2f;
    constexpr double betweenThirds = 12, betweenSkills = 7;
    bool rages = Left() < raging;
    if (rages && Time::now - skillAt > betweenSkills) return skillAt = Time::now, Choice{true, 0};
    if (Time::now - thirdAt > betweenThirds) return thirdAt = Time::now, Choice{false, 2};
    float drawn = Random(0.f, 1.f);
    if (drawn < .5f) return {false, 0};
    if (drawn < (rages ? .65f : .8f)) return {false, 1};
    if (drawn < (rages ? .75f : 1)) return thirdAt = Time::now, Choice{false, 2};
    return skillAt = Time::now, Choice{true, 0};
}
