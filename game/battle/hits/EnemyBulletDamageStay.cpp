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

bool EnemyBulletDamageStay::isAttack(Shape& other) {
    if (StayAttackData.empty()) return true;
    auto figure = node->GetInParents<SkeletonAnimation>();
    for (auto& own : StayAttackData) {
        if (!figure || !figure->IsPlaying(own.m_AnimationName)) continue;
        double now = Time::RealSecondsSinceStart();
        auto [last, isNew] = m_AttackTime.try_emplace(other.node->id, now);
        if (!isNew && now - last->second < own.StayWaitTime) return false;
        last->second = now;
        return true;
    }
    return false;
}

void EnemyBulletDamageStay::PostAttack(EnemyControlEvent& monster) {
    monster.isPetWillDamage = true;
    Hits::CompanionHitsMonster(monster, *node->Get<Shape>());
    if (isFreeze) return monster.freeze();
    bool low = monster.isCanBounce && node->Position().y < -1.9f;
    if (isCanBounce) monster.EnemyBounceAnimation("Bash", low, Strike::Skill, "", 0, false);
}
