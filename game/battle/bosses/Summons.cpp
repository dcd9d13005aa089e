#include "game/battle/bosses/Summons.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"

FIELDS(Summoner, EnemyControlEvent_StageBoss, summons)
FIELDS(Summoned, EnemyControlEvent_StageBoss, firstMotion, lastMotion)

// --- The summoning boss

List<Ref<Node>> Summoner::Called() const {
    List<Ref<Node>> all;
    for (auto& other : BattleField::Of(Combatant::Monster))
        if (other.body && other.body->name == summons) all.Add(other.root);
    return all;
}

void Summoner::Call(int attackMin, int attackMax, float ahead) {
    constexpr int level = 25;
    constexpr int defence = 55;
    constexpr int criticalRate = 1;
    constexpr int criticalDamage = 2;
    constexpr double health = 2500;
    constexpr bool ownedByRoom = true;
    Ref<Node> made = Here::Make(summons, {level, health, attackMin, attackMax, defence, criticalRate, criticalDamage},
                                ownedByRoom, root->Position() + Vec3{ahead, 0, 0});
    // other players' games get the monster's position relative to this parent
    if (made && !Mode::Now().hasMonsterAreas) made->SetParent(root->Parent());
}

void Summoner::EnemyDyingAnim() {
    for (auto& other : Called()) Here::Remove(other);
    EnemyControlEvent_StageBoss::EnemyDyingAnim();
}

// --- The summoned monster

void Summoned::OnFirstFrame() {
    EnemyControlEvent_StageBoss::OnFirstFrame();
    OriginalName = node->name;
    if (Here::IsRoomMaster())
        StartTask(Enter(firstMotion));
    else
        hasFinishedEntrance = true;  // the master's game decides what it does
}

Task Summoned::Enter(std::string motion) {
    PlayOnce(motion);
    co_await WaitForMotionEnd(motion, 1);
    Repeat("Idle");
    hasFinishedEntrance = true;
}

void Summoned::EnemyDyingAnim() {
    StopAllTasks();
    ReleaseAttackSpot();
    enemyBehaviourEvent = EnemyBehaviourEvent::Dying;
    if (auto body = node->Get<Shape>()) body->SetEnabled(false);
    StartTask(Leave());
}

Task Summoned::Leave() {
    PlayOnce(lastMotion);
    co_await WaitForMotionEnd(lastMotion, 1);
    Here::Remove(root);
}
