#include "game/battle/hits/EnemyBulletDamageStay.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/EnemyControlEvent.h"

RECORD(D_TriggerStayData, m_AnimationName, StayWaitTime)
FIELDS(EnemyBulletDamageStay, Component, FianlAttackTime, StayAttackData, isFreeze, isCanBounce)
CALLS(EnemyBulletDamageStay, ReStart)

void EnemyBulletDamageStay::ReStart() { SetEnabled(true); }
void EnemyBulletDamageStay::OnEnabled() {
    finalattackChechk = 0;
    isTriggerStart = false;
}
void EnemyBulletDamageStay::OnDisabled() {
    if (node->Active()) CallLater("ReStart", 3);
}
void EnemyBulletDamageStay::OnFrame() {
    if (isTriggerStart) finalattackChechk += Time::delta;
}

void EnemyBulletDamageStay::OnTriggerStay(Shape& other) {
    if (!IsEnabled()) return;
    auto monster = other.node->Get<EnemyControlEvent>();
    if (!monster || monster->m_eMonsterType != EnemyControlEvent::EMonsterType::NORMAL) return;
    if (!isTriggerStart) finalattackChechk = 0;
    isTriggerStart = true;
    if (FianlAttackTime > 0 && finalattackChechk >= FianlAttackTime) {
        PostAttack(*monster);
        return SetEnabled(false);
    }
    if (isAttack(other)) PostAttack(*monster);
}

// Whether the attack strikes this monster now. If so, the time until its next strike begins.
bool EnemyBulletDamageStay::isAttack(Shape& other) {
    if (StayAttackData.empty()) return true;
    auto figure = node->GetInParents<SkeletonAnimation>();
    for (auto& data : StayAttackData) {
        if (!figure || !figure->IsPlaying(data.m_AnimationName)) continue;
        double now = Time::RealSecondsSinceStart();
        auto [lastStrike, isFirst] = m_AttackTime.try_emplace(other.node->id, now);
        bool mustWait = !isFirst && now - lastStrike->second < data.StayWaitTime;
        if (mustWait) return false;
        lastStrike->second = now;
        return true;
    }
    return false;
}

void EnemyBulletDamageStay::PostAttack(EnemyControlEvent& monster) {
    monster.isPetWillDamage = true;
    Hits::CompanionHitsMonster(monster, *node->Get<Shape>());
    if (isFreeze) return monster.freeze();
    if (!isCanBounce) return;
    bool isLowerPosition = monster.isCanBounce && node->Position().y < -1.9f;
    constexpr int noPlayer = 0;
    constexpr bool isLeft = false;
    monster.EnemyBounceAnimation("Bash", isLowerPosition, Strike::Skill, "", noPlayer, isLeft);
}
