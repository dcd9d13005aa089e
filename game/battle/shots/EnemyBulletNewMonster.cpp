#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/Pool.h"
#include "game/battle/shots/EnemyBullet.h"
#include "game/battle/shots/SpriteSheetAnimation.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Scenes.h"

FIELDS(EnemyBulletNewMonster, EnemyBullet)

constexpr float noReach = 0, noSpeed = 0;  // of pictures that stay where they are

Vec3 EnemyBulletNewMonster::Goal() const {
    Vec3 goal = EnemyBullet::Goal();
    bool fliesDiagonally = !hasTarget && GameManager::Instance()->GetDiagonalMonster(enemy->name, attackName);
    if (!fliesDiagonally) return goal;
    constexpr float ground = -2.7f;
    float feet = characterEnemy ? characterEnemy->Position().y : ground;
    return {goal.x, feet, Mode::Now().walksOnTwoAxes ? feet : goal.z};
}

void EnemyBulletNewMonster::OnTargetReached() {
    if (PetDamageName != "Hilera" || !IsAttack("Skill")) DisableAnim();
}

float EnemyBulletNewMonster::HeightReduction() const {
    static const List<std::string> alsoLow = {"Magnux", "Orbfly", "Leathan", "Leathan_34"};
    if (IsAttack("Skill")) return -GameManager::Instance()->GetAddY(enemy->name);
    if (!alsoLow.Contains(enemy->name)) return EnemyBullet::HeightReduction();
    return IsAttack("Attack2") && By("Leathan") && !characterEnemy ? -7 : .5f;
}

void EnemyBulletNewMonster::DisableAnim() {
    if (isStayAnimation || !GameManager::Instance()) return;
    if (!disableAnimName.empty()) return PlayEndMotion();
    bool bursts = enemy && GameManager::Instance()->GetExplosionMonster(enemy->name, attackName);
    bool goesOn = !bursts && By("Genie") && isSkillDirectToPlayer;
    if (goesOn) return;
    if (bursts) Guard("a burst", [&] { Burst(); });
    node->SetActive(false);
}

void EnemyBulletNewMonster::PlayEndMotion() {
    auto picture = node->Get<SpriteSheetAnimation>();
    if (!picture || !picture->usingSpine) return node->SetActive(false);
    picture->AnimationLoop = false;
    picture->StartAnim(noReach, noSpeed, disableAnimName);
}

Task EnemyBulletNewMonster::DelayDestroyObject() {
    if (isFromPet) co_await EndCompanionShot();
    if (isFromPet || disableAnimName.empty())
        node->SetActive(false);
    else
        PlayEndMotion();
}

// Leaves a burst where this shot ends: another shot with its own animation, which does not move and hurts everybody who
// stands there.
void EnemyBulletNewMonster::Burst() {
    if (By("Cieflur")) attackName = "Skill";
    Ref<Node> burst = Pool::Take(SpriteSheetAnimation::RemoveDigitsAndDashes(enemy->name) + "ExplosionSprite");
    burst->SetPosition(node->Position());
    burst->drawnAside = node->drawnAside;
    if (By("Cieflur")) burst->SetLocalScale({7, 5, 6});
    auto bullet = burst->Get<EnemyBullet>();
    bullet->enemy = enemy;
    bullet->attackName = attackName;
    bullet->bulletSpeed = noSpeed;
    auto picture = burst->Get<SpriteSheetAnimation>();
    picture->SpriteName = enemy->name + "_End" + attackName;
    picture->CustomEndOfFrame = true;
    picture->Init();
    picture->SetSortingLayer(1);
    picture->StartAnim(noReach, noSpeed, "");
}
