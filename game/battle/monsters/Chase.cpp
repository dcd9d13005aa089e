// How a monster gets to its target. In each fixed step it first lands if it was thrown. Then it walks to a free spot
// from which it can strike, flees, or lets its motion go on.
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/ClipPlayer.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/monsters/Moment.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Tutorial.h"

using State = EnemyControlEvent::EnemyBehaviourEvent;

void EnemyControlEvent::OnFixedStep() {
    const Moment& now = Moment::Now();
    if (!now.leads || now.still || isStunFragment || isFreezeFragment || !isEntranceAnimDone || returnEnemy || IsBusy())
        return;
    Land();  // dead monsters land, too
    if (Dead()) return;
    if (!now.isAnyPlayerAlive) {
        if (!action.Running()) Loop("Idle", 1);
        return;
    }
    if (!now.isPlayerCasting) isStun = false;
    UpdateBehaviour(now);
    if (now.mode->walksOnTwoAxes) return;
    Vec3 at = root->Position();
    if (at.z != now.depth) root->SetPosition({at.x, at.y, now.depth});
}

void EnemyControlEvent::UpdateBehaviour(const Moment& now) {
    if (enemyBehaviourEvent == State::Dying) return;
    if (isSkillUsed || isStun) {
        if (enemyBehaviourEvent == State::Hit) return;
        if (isStun) Loop("Idle", 1);
        return ResumeChase();
    }
    if (now.isSoloPlayerDown) {
        ResumeChase();
        return Loop("Idle", 1);
    }
    bool acts = enemyBehaviourEvent != State::WalkToPlayer && enemyBehaviourEvent != State::Flee;
    // its task was stopped, so nothing else would end this state
    if (acts && !action.Running()) enemyBehaviourEvent = State::WalkToPlayer;
    if (enemyBehaviourEvent == State::WalkToPlayer) return Chase(now);
    if (enemyBehaviourEvent == State::Flee) Flee(now);
}

// --- Choosing a target and chasing it

// Returns the nearest target; at the same distance a companion comes before a character. A player alone is chased even
// when he has fallen. At the castle gate each monster chooses once between the player and the castle.
const Combatant* EnemyControlEvent::FindClosestTarget() {
    const Combatant* nearest = nullptr;
    float best = 0;
    Vec3 from = root->Position();
    auto look = [&](const Combatant& other) {
        Vec3 way = other.at - from;
        float far = way.x * way.x + way.y * way.y + way.z * way.z;
        if (!nearest || far < best) {
            nearest = &other;
            best = far;
        }
    };
    for (auto& companion : BattleField::Of(Combatant::Companion))
        if (companion.hp >= 1) look(companion);
    auto castles = BattleField::Of(Combatant::Castle);
    bool alone = Here::IsSolo();
    if (!Player && alone && !castles.empty() && Chance::Whole(0, 1)) Player = castles[0].root;
    if (alone && !castles.empty() && Player == castles[0].root)
        look(castles[0]);
    else
        for (auto& character : BattleField::Of(Combatant::Character))
            if (character.hp >= 1 || alone) {
                if (!Player) Player = character.root;
                look(character);
            }
    return nearest;
}

void EnemyControlEvent::Chase(const Moment& now) {
    const Combatant* target;
    if (findTargetNearSpawnPoint && m_pEnemyInfo->spawnData)
        target = findTargetNearSpawnPoint(*m_pEnemyInfo);
    else
        target = now.mode->target ? now.mode->target(*this) : FindClosestTarget();
    targetObj = target ? target->root : Ref<Node>();
    if (!target && m_pEnemyInfo->spawnData) return WalkHome(now);
    Loop("Walking", enemyMoveSpeedTimescale);
    if (!target) return;
    Vec3 at = target->at;
    // with two axes monsters stand at different heights, otherwise six would look like one
    constexpr float apart = .5f;
    if (now.mode->walksOnTwoAxes && m_eMonsterType == EMonsterType::NORMAL) {
        // A companion moves to the monster's height by itself: if both moved, they would draw each other off the floor.
        float own = root->Position().y;
        bool met = target->kind == Combatant::Companion && std::abs(own - at.y) <= apart;
        at.y = met ? own : at.y + apart * float(ViewId() % 3 - 1);
    }
    if (isRanged)
        KeepShootingDistance(now, at);
    else
        ApproachTarget(now, at);
}

void EnemyControlEvent::WalkHome(const Moment& now) {
    Vec3 home = m_pEnemyInfo->spawnPos, at = root->LocalPosition();
    Vec3 to = now.mode->walksOnTwoAxes ? Vec3{home.x, home.y, root->Position().y} : Vec3{home.x, at.y, at.z};
    at = MoveTowards(at, to, enemyMoveSpeed);
    root->SetLocalPosition(at);
    Face(at.x < home.x);
    bool there = std::abs(at.x - home.x) < .3f && std::abs(at.y - home.y) < .3f;
    if (there)
        Loop("Idle", 1);
    else
        Loop("Walking", enemyMoveSpeedTimescale);
}

// --- Taking a spot beside the target: each spot is for one monster

static float RoundToHundredths(float value) { return float(Round(value, 2)); }
static float Inside(float x) {  // keeps x within the monsters' part of the field
    Vec2 walls = Mode::Now().monsters;
    return Clamp(x, walls.x, walls.y);
}

void EnemyControlEvent::ReleaseAttackSpot() {
    isRandomDistanceDone = false;
    distanceToPlayer = 0;
}

void EnemyControlEvent::Step(const Moment& now, float x, Vec3 target, float speed) {
    Vec3 at = root->Position();
    root->SetPosition(
        MoveTowards(at, now.mode->walksOnTwoAxes ? Vec3{x, target.y, target.y} : Vec3{x, at.y, at.z}, speed));
}

bool EnemyControlEvent::Level(const Moment& now, Vec3 at, Vec3 target) const {
    return !now.mode->walksOnTwoAxes || std::abs(target.y - at.y) <= heightTolerance;
}

void EnemyControlEvent::ApproachTarget(const Moment& now, Vec3 target) {
    // In modes with monster areas bosses are smaller, so their blows reach less far.
    float size = now.mode->hasMonsterAreas && m_eMonsterType == EMonsterType::STAGE_BOSS ? .625f : 1;
    float side = root->Position().x < target.x ? -1 : 1;
    float first = Inside(target.x + side * AttackReach() * size), spot = first;
    for (int others = 1; !now.mode->walksOnTwoAxes && IsSpotTaken(spot); others++) {
        spot = first + side * .2f * float(others);
        if (others < 3) continue;
        constexpr float near = 3;  // from farther away it still walks there: a spot may be free by then
        if (std::abs(root->Position().x - first) < near) return FleeFromCrowd(side < 0);
        break;
    }
    Step(now, spot, target, enemyMoveSpeed * (now.mode->walksOnTwoAxes ? Chance::Part(.95f, 1.05f) : 1));
    Vec3 at = root->Position();
    // A monster that stands nearer to its target than its spot has arrived, too. Otherwise it would walk to and fro
    // when its target changes.
    if (side * (RoundToHundredths(at.x) - RoundToHundredths(spot)) > 0 || !Level(now, at, target))
        return Face(at.x < spot);
    distanceToPlayer = spot;
    PerformChoice(Choose());
}

void EnemyControlEvent::ChooseShootingDistance(const Moment& now) {
    float reach = AttackReach(), drawn = float(Round(Chance::Part(reach - shootingDistanceVariation, reach + 1), 1));
    if (now.mode->rangedMonsterDistance > 0)
        drawn = now.mode->rangedMonsterDistance;
    else if (IsSpotTaken(drawn))
        return Loop("Idle", 1);
    distanceToPlayer = drawn;
    isRandomDistanceDone = true;
}

EnemyControlEvent::MeleeType EnemyControlEvent::MeleeTypeOf(Choice choice) const {
    if (choice.skill) return Skill1IsMelee;
    if (choice.number == 0) return Attack1IsMelee;
    return choice.number == 1 ? Attack2IsMelee : MeleeType::IsNotMelee;
}

void EnemyControlEvent::KeepShootingDistance(const Moment& now, Vec3 target) {
    if (!isRandomDistanceDone) return ChooseShootingDistance(now);
    Choice next = Choose();
    MeleeType near = MeleeTypeOf(next);
    float side = root->Position().x < target.x ? -1 : 1;
    // Returns the x at this distance from the target. If that is beyond the stage's end, returns the x on the target's
    // other side.
    auto beside = [&](float distance) {
        float x = target.x + side * distance;
        if (x < ends.x && side < 0) return target.x + distance;
        if (x > ends.y && side > 0) return target.x - distance;
        return x;
    };
    float stand = beside(distanceToPlayer), own = root->Position().x;
    // It does not back off out of the picture, where companions would not attack it.
    constexpr float edge = 2;
    auto inside = [&](float x) { return BattleField::IsOnScreen(x + side * edge); };
    if (inside(target.x) && !inside(stand)) stand = inside(own) ? own : target.x;
    float from = near == MeleeType::IsNotMelee ? stand : beside(float(near));
    Face(root->Position().x < stand);
    Step(now, stand, target, enemyMoveSpeed);
    Vec3 at = root->Position();
    if (!Level(now, at, target)) return;
    if (side * (from - at.x) > 0) {  // near enough for this attack; before a shot it first backs off as far as it can
        float gap = side * (at.x - target.x);
        if (near == MeleeType::IsNotMelee && RoundToHundredths(gap) > RoundToHundredths(tempPosition)) {
            tempPosition = gap;
            return;
        }
        return PerformChoice(next);
    }
    if (RoundToHundredths(at.x) == RoundToHundredths(stand)) PerformChoice(ReplaceMeleeChoice(next, near, side < 0));
}

// On its shooting spot a normal monster cannot use a blow that only strikes nearby: it uses its other attack, or
// pauses. Bosses keep their choice.
EnemyControlEvent::Choice EnemyControlEvent::ReplaceMeleeChoice(Choice next, MeleeType meleeType,
                                                                bool standsLeft) const {
    constexpr Choice pause{false, -1};
    if (m_eMonsterType != EMonsterType::NORMAL) return next;
    if (!next.skill && next.number > 1) return pause;
    if (meleeType == MeleeType::IsNotMelee) return next;
    if (next.skill) return {false, Attack1IsMelee == MeleeType::IsNotMelee ? 0 : 1};
    if (next.number == 0) return {false, 1};
    return standsLeft ? pause : Choice{false, 0};
}

// --- Fleeing

void EnemyControlEvent::FleeFromCrowd(bool right) {
    if (std::abs(tempPos - root->Position().x) > 6) EnemyFleeAnim(right);
    enemyBehaviourEvent = State::Flee;
}

void EnemyControlEvent::EnemyFleeAnim(bool right) {
    EnemyAnim(true, "Walking", enemyMoveSpeedTimescale);
    int far = 5 - Chance::Whole(0, 3);
    rangeToFlee = float(far + Chance::Whole(0, 1)) * (right ? 1.f : -1.f);
    tempPos = Inside(root->Position().x + rangeToFlee);
}

void EnemyControlEvent::Flee(const Moment& now) {
    if (m_pEnemyInfo->spawnData) {  // a spawn point's monster stays in its area
        enemyBehaviourEvent = State::WalkToPlayer;
        return Chase(now);
    }
    Vec3 at = root->Position();
    Face(tempPos >= at.x);
    Loop("Walking", enemyMoveSpeedTimescale);
    if (std::abs(at.x - tempPos) <= .15f) PerformChoice({false, -1});
    root->SetPosition(MoveTowards(at, {tempPos, at.y, at.z}, enemyMoveSpeed));
}

// --- Landing

// Moves the root to where a throw has carried the figure, so that the next clip starts there.
void EnemyControlEvent::MoveRootToThrownBody() {
    if (node->LocalPosition() == Vec3()) return;
    Vec3 at = node->Position();
    at.x = Inside(at.x);
    if (Mode::Now().walksOnTwoAxes) at.y = root->Position().y;  // it lands at the height where it stood
    root->SetPosition(at);
    node->SetLocalPosition({});
}

bool EnemyControlEvent::FallToGround() {
    MoveRootToThrownBody();
    if (Mode::Now().walksOnTwoAxes) return true;
    Vec3 at = root->LocalPosition();
    at = MoveTowards(at, {at.x, 0, at.z}, skillBounceSpeed);
    root->SetLocalPosition(at);
    return at.y <= 0;
}

void EnemyControlEvent::Land() {
    if (!IsThrown()) return;
    Vec3 at = root->Position();
    float x = node->Position().x, in = Inside(x);  // a wall stops a monster that is thrown against it
    if (in != x) root->SetPosition({at.x + in - x, at.y, at.z});
    bool over = !enemyBounceGround || !enemyBounceGround->IsPlaying();
    if (isSkillBouncePlaying) {
        isPushBackPlaying = isSecondBounceIsPlaying = false;
        if (!over || !FallToGround()) return;
        isSkillBouncePlaying = false;
        smokeAnimCount = 0;
        isSecondBounceIsPlaying = BounceAgain();
    } else if (isSecondBounceIsPlaying) {
        isPushBackPlaying = false;
        if (over && FallToGround()) isSecondBounceIsPlaying = false;
    } else if (over) {
        MoveRootToThrownBody();
        isPushBackPlaying = false;
    }
}
