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
    if (!now.leads || now.still) return;
    const bool isHeldByEffect = isStunFragment || isFreezeFragment;
    const bool hasBurst = returnEnemy;  // it will be removed in a moment
    if (isHeldByEffect || !isEntranceAnimDone || hasBurst || IsBusy()) return;
    Land();  // dead monsters land, too
    if (Dead()) return;
    if (!now.isAnyPlayerAlive) {
        if (!action.Running()) Loop("Idle", 1);
        return;
    }
    if (!now.isPlayerCasting) isStun = false;  // it lasts as long as the skill that has thrown the monster
    UpdateBehaviour(now);
    if (now.mode->walksOnTwoAxes) return;  // there depth follows height
    Vec3 at = root->Position();
    if (at.z != now.depth) root->SetPosition({at.x, at.y, now.depth});
}

void EnemyControlEvent::UpdateBehaviour(const Moment& now) {
    if (enemyBehaviourEvent == State::Dying) return;
    const bool isHeldBySkill = isSkillUsed || isStun;
    if (isHeldBySkill) {
        if (enemyBehaviourEvent == State::Hit) return;  // it flinches to the end
        if (isStun) Loop("Idle", 1);
        return StopAction();
    }
    if (now.isSoloPlayerSpared) {
        StopAction();
        return Loop("Idle", 1);
    }
    const bool acts = enemyBehaviourEvent != State::WalkToPlayer && enemyBehaviourEvent != State::Flee;
    const bool wasInterrupted = acts && !action.Running();
    if (wasInterrupted) enemyBehaviourEvent = State::WalkToPlayer;
    if (enemyBehaviourEvent == State::WalkToPlayer) return Chase(now);
    if (enemyBehaviourEvent == State::Flee) Flee(now);
}

// --- Choosing a target and chasing it

// Each monster chooses once whom it goes for: a character, or the castle if a player defends it alone.
void EnemyControlEvent::ChooseOpponent() {
    if (Player) return;
    const bool alone = Here::IsSolo();
    auto castles = BattleField::Of(Combatant::Castle);
    const bool choosesCastle = alone && !castles.empty() && Chance::RandomInt(0, 1);
    if (choosesCastle) {
        Player = castles[0].root;
        return;
    }
    for (auto& character : BattleField::Of(Combatant::Character))
        if (character.hp >= 1 || alone) {
            Player = character.root;
            return;
        }
}

namespace {
struct NearestCombatant {
    Vec3 from;
    const Combatant* found = nullptr;  // the nearest one so far; at the same distance the first one
    float squaredDistance = 0;

    void Compare(const Combatant& other) {
        const Vec3 way = other.at - from;
        const float squared = way.x * way.x + way.y * way.y + way.z * way.z;
        const bool isNearer = !found || squared < squaredDistance;
        if (!isNearer) return;
        found = &other;
        squaredDistance = squared;
    }
};
}  // namespace

// Returns the nearest target; at the same distance a companion comes before a character. A player alone is chased even
// when he has fallen.
const Combatant* EnemyControlEvent::FindClosestTarget() {
    ChooseOpponent();
    NearestCombatant nearest{root->Position()};
    for (auto& companion : BattleField::Of(Combatant::Companion))
        if (companion.hp >= 1) nearest.Compare(companion);
    const bool alone = Here::IsSolo();
    auto castles = BattleField::Of(Combatant::Castle);
    const bool goesForCastle = alone && !castles.empty() && Player == castles[0].root;
    if (goesForCastle) {
        nearest.Compare(castles[0]);
        return nearest.found;
    }
    for (auto& character : BattleField::Of(Combatant::Character))
        if (character.hp >= 1 || alone) nearest.Compare(character);
    return nearest.found;
}

const Combatant* EnemyControlEvent::FindTarget(const Moment& now) {
    if (findTargetNearSpawnPoint && m_pEnemyInfo->spawnData) return findTargetNearSpawnPoint(*m_pEnemyInfo);
    return now.mode->target ? now.mode->target(*this) : FindClosestTarget();
}

// With two axes normal monsters stand at three heights around their target, otherwise six would look like one.
Vec3 EnemyControlEvent::PlaceToAttack(const Combatant& target, const Moment& now) const {
    if (!now.mode->walksOnTwoAxes || m_eMonsterType != EMonsterType::NORMAL) return target.at;
    constexpr float apart = .5f;
    const float ownHeight = root->Position().y;
    // A companion moves to the monster's height by itself: if both moved, they would draw each other off the floor.
    const bool hasMet = target.kind == Combatant::Companion && std::abs(ownHeight - target.at.y) <= apart;
    if (hasMet) return {target.at.x, ownHeight, target.at.z};
    const int lane = ViewId() % 3 - 1;
    return {target.at.x, target.at.y + apart * float(lane), target.at.z};
}

void EnemyControlEvent::Chase(const Moment& now) {
    const Combatant* target = FindTarget(now);
    targetObj = target ? target->root : Ref<Node>();
    if (!target && m_pEnemyInfo->spawnData) return WalkHome(now);
    Loop("Walking", enemyMoveSpeedTimescale);
    if (!target) return;
    const Vec3 place = PlaceToAttack(*target, now);
    if (isRanged)
        KeepShootingDistance(now, place);
    else
        ApproachTarget(now, place);
}

void EnemyControlEvent::WalkHome(const Moment& now) {
    const Vec3 home = m_pEnemyInfo->spawnPos, before = root->LocalPosition();
    // with two axes depth follows height
    const Vec3 to =
        now.mode->walksOnTwoAxes ? Vec3{home.x, home.y, root->Position().y} : Vec3{home.x, before.y, before.z};
    const Vec3 at = MoveTowards(before, to, enemyMoveSpeed);
    root->SetLocalPosition(at);
    Face(at.x < home.x);
    const bool isThere = std::abs(at.x - home.x) < .3f && std::abs(at.y - home.y) < .3f;
    if (isThere)
        Loop("Idle", 1);
    else
        Loop("Walking", enemyMoveSpeedTimescale);
}

// --- Taking a spot beside the target: each spot is for one monster

static float RoundToHundredths(float value) { return float(Round(value, 2)); }
static float KeepInField(float x) {  // keeps x within the monsters' part of the field
    Vec2 walls = Mode::Now().monsters;
    return Clamp(x, walls.x, walls.y);
}

void EnemyControlEvent::ReleaseAttackSpot() {
    isRandomDistanceDone = false;
    distanceToPlayer = 0;
}

void EnemyControlEvent::Step(const Moment& now, float x, Vec3 target, float speed) {
    Vec3 at = root->Position();
    // with two axes depth follows height
    Vec3 to = now.mode->walksOnTwoAxes ? Vec3{x, target.y, target.y} : Vec3{x, at.y, at.z};
    root->SetPosition(MoveTowards(at, to, speed));
}

bool EnemyControlEvent::IsAtHeightOf(Vec3 target, const Moment& now) const {
    return !now.mode->walksOnTwoAxes || std::abs(target.y - root->Position().y) <= heightTolerance;
}

// On each side of a target three monsters find room, one behind the other.
constexpr int spotsOnEachSide = 3;
static float SpotBehind(int monsters, float frontSpot, float side) {
    constexpr float apart = .2f;
    return frontSpot + side * apart * float(monsters);
}
int EnemyControlEvent::CountTakenSpots(float frontSpot, float side) const {
    int taken = 0;
    while (taken < spotsOnEachSide && IsSpotTaken(SpotBehind(taken, frontSpot, side))) taken++;
    return taken;
}

// In modes with monster areas bosses are smaller, so their blows reach less far.
float EnemyControlEvent::ReachOnField(const Moment& now) {
    const bool isSmallBoss = now.mode->hasMonsterAreas && m_eMonsterType == EMonsterType::STAGE_BOSS;
    return isSmallBoss ? AttackReach() * .625f : AttackReach();
}

void EnemyControlEvent::ApproachTarget(const Moment& now, Vec3 target) {
    const float side = root->Position().x < target.x ? -1 : 1;  // -1: it comes from the target's left
    const float frontSpot = KeepInField(target.x + side * ReachOnField(now));
    const bool hasTwoAxes = now.mode->walksOnTwoAxes;  // then all may stand on the front spot
    const int inFront = hasTwoAxes ? 0 : CountTakenSpots(frontSpot, side);
    const bool isCrowded = inFront == spotsOnEachSide;
    constexpr float near = 3;  // from farther away it still walks there: a spot may be free by then
    if (isCrowded && std::abs(root->Position().x - frontSpot) < near) return FleeFromCrowd(side < 0);

    const float spot = SpotBehind(inFront, frontSpot, side);
    const float speedFactor = hasTwoAxes ? Chance::RandomFloat(.95f, 1.05f) : 1;
    Step(now, spot, target, enemyMoveSpeed * speedFactor);
    const float x = root->Position().x;
    // A monster that stands nearer to its target than its spot has arrived, too. Otherwise it would walk to and fro
    // when its target changes.
    const bool isTooFar = side * (RoundToHundredths(x) - RoundToHundredths(spot)) > 0;
    if (isTooFar || !IsAtHeightOf(target, now)) return Face(x < spot);
    distanceToPlayer = spot;  // no other monster takes this spot now
    PerformChoice(Choose());
}

void EnemyControlEvent::ChooseShootingDistance(const Moment& now) {
    const float reach = AttackReach();
    const float random = float(Round(Chance::RandomFloat(reach - shootingDistanceVariation, reach + 1), 1));
    const float sameForAll = now.mode->rangedMonsterDistance;
    const bool choosesItself = sameForAll <= 0;
    if (choosesItself && IsSpotTaken(random)) return Loop("Idle", 1);
    distanceToPlayer = choosesItself ? random : sameForAll;
    isRandomDistanceDone = true;
}

EnemyControlEvent::MeleeType EnemyControlEvent::MeleeTypeOf(Choice choice) const {
    if (choice.skill) return Skill1IsMelee;
    if (choice.number == 0) return Attack1IsMelee;
    return choice.number == 1 ? Attack2IsMelee : MeleeType::IsNotMelee;
}

// Returns the x at this distance from the target. `side`: -1 to its left, 1 to its right. If that is beyond the stage's
// end, returns the x on the target's other side.
float EnemyControlEvent::XAtDistance(float targetX, float side, float distance) const {
    const float x = targetX + side * distance;
    if (x < ends.x && side < 0) return targetX + distance;
    if (x > ends.y && side > 0) return targetX - distance;
    return x;
}

// It does not back off out of the picture, where companions would not attack it.
float EnemyControlEvent::ShootingX(float targetX, float side) const {
    constexpr float edge = 2;
    auto isSeen = [&](float x) { return BattleField::IsOnScreen(x + side * edge); };
    const float x = XAtDistance(targetX, side, distanceToPlayer), own = root->Position().x;
    if (!isSeen(targetX) || isSeen(x)) return x;
    return isSeen(own) ? own : targetX;
}

void EnemyControlEvent::KeepShootingDistance(const Moment& now, Vec3 target) {
    if (!isRandomDistanceDone) return ChooseShootingDistance(now);
    const Choice next = Choose();
    const float side = root->Position().x < target.x ? -1 : 1;  // -1: it stands to the target's left
    const float shootingSpot = ShootingX(target.x, side);
    Face(root->Position().x < shootingSpot);
    Step(now, shootingSpot, target, enemyMoveSpeed);
    if (IsAtHeightOf(target, now)) AttackIfNearEnough(next, target.x, side, shootingSpot);
}

void EnemyControlEvent::AttackIfNearEnough(Choice next, float targetX, float side, float shootingSpot) {
    const float x = root->Position().x;
    const MeleeType blow = MeleeTypeOf(next);
    const bool isShot = blow == MeleeType::IsNotMelee;
    const float reachOfBlow = float(blow);  // it is the value of each `MeleeType`
    const float farthest = isShot ? shootingSpot : XAtDistance(targetX, side, reachOfBlow);
    const bool isNearEnough = side * (farthest - x) > 0;
    if (!isNearEnough) {
        const bool isOnShootingSpot = RoundToHundredths(x) == RoundToHundredths(shootingSpot);
        if (isOnShootingSpot) PerformChoice(ReplaceMeleeChoice(next, blow, side < 0));
        return;
    }
    const bool stillBacksOff = isShot && HasBackedOff(side * (x - targetX));
    if (!stillBacksOff) PerformChoice(next);
}

// Before a shot it first backs off as far as it can. Returns whether its distance to the target has grown, and
// remembers it.
bool EnemyControlEvent::HasBackedOff(float distance) {
    const bool hasGrown = RoundToHundredths(distance) > RoundToHundredths(tempPosition);
    if (hasGrown) tempPosition = distance;
    return hasGrown;
}

// On its shooting spot a normal monster cannot use a blow that only strikes nearby: it uses its other attack, or
// pauses. Bosses keep their choice.
EnemyControlEvent::Choice EnemyControlEvent::ReplaceMeleeChoice(Choice next, MeleeType meleeType,
                                                                bool standsLeft) const {
    constexpr Choice firstAttack{false, 0}, secondAttack{false, 1}, pause{false, -1};
    if (m_eMonsterType != EMonsterType::NORMAL) return next;
    if (!next.skill && next.number > 1) return pause;  // only the first two attacks can be shots
    if (meleeType == MeleeType::IsNotMelee) return next;
    if (next.skill) return Attack1IsMelee == MeleeType::IsNotMelee ? firstAttack : secondAttack;
    if (next.number == 0) return secondAttack;
    return standsLeft ? pause : firstAttack;
}

// --- Fleeing

void EnemyControlEvent::FleeFromCrowd(bool right) {
    constexpr float near = 6;
    const bool isLastGoalNear = std::abs(tempPos - root->Position().x) <= near;  // then it runs there again
    if (!isLastGoalNear) EnemyFleeAnim(right);
    enemyBehaviourEvent = State::Flee;
}

void EnemyControlEvent::EnemyFleeAnim(bool right) {
    Repeat("Walking", enemyMoveSpeedTimescale);
    const int atLeast = 5 - Chance::RandomInt(0, 3);
    const int units = atLeast + Chance::RandomInt(0, 1);  // from 2 to 6, seldom the least or most
    rangeToFlee = float(units) * (right ? 1.f : -1.f);
    tempPos = KeepInField(root->Position().x + rangeToFlee);
}

void EnemyControlEvent::Flee(const Moment& now) {
    if (m_pEnemyInfo->spawnData) {  // a spawn point's monster stays in its area
        enemyBehaviourEvent = State::WalkToPlayer;
        return Chase(now);
    }
    Vec3 at = root->Position();
    Face(tempPos >= at.x);
    Loop("Walking", enemyMoveSpeedTimescale);
    const bool isThere = std::abs(at.x - tempPos) <= .15f;
    if (isThere) Begin(State::Idle, PauseOnSpot());
    root->SetPosition(MoveTowards(at, {tempPos, at.y, at.z}, enemyMoveSpeed));
}

// --- Landing

// Moves the root to where a throw has carried the figure, so that the next clip starts there.
void EnemyControlEvent::MoveRootToThrownBody() {
    if (node->LocalPosition() == Vec3()) return;
    Vec3 at = node->Position();
    at.x = KeepInField(at.x);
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

// A wall stops a monster that is thrown against it.
void EnemyControlEvent::StopAtWall() {
    const float x = node->Position().x, allowed = KeepInField(x);
    if (allowed == x) return;
    const Vec3 at = root->Position();
    root->SetPosition({at.x + allowed - x, at.y, at.z});
}

void EnemyControlEvent::Land() {
    if (!IsThrown()) return;
    StopAtWall();
    const bool isClipOver = !enemyBounceGround || !enemyBounceGround->IsPlaying();
    if (isSkillBouncePlaying) {
        isPushBackPlaying = isSecondBounceIsPlaying = false;  // the throw replaces them
        const bool hasLanded = isClipOver && FallToGround();
        if (!hasLanded) return;
        isSkillBouncePlaying = false;
        smokeAnimCount = 0;
        isSecondBounceIsPlaying = BounceAgain();
    } else if (isSecondBounceIsPlaying) {
        isPushBackPlaying = false;
        const bool hasLanded = isClipOver && FallToGround();
        isSecondBounceIsPlaying = !hasLanded;
    } else if (isClipOver) {  // it was only pushed back
        MoveRootToThrownBody();
        isPushBackPlaying = false;
    }
}
