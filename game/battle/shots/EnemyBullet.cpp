#include "game/battle/shots/EnemyBullet.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/shots/SpriteSheetAnimation.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/sound/SoundManager.h"

FIELDS(EnemyBullet, Component, isAttack1DirectToPlayer, isAttack2DirectToPlayer, isSkillDirectToPlayer,
       directToPlayerAddHeight, bulletSpeed, isStayAnimation, colliderIndex, continuousCount, disableAnimName,
       isBulletSkillFollowPosition, isSkillBaseOnDistance)

// Shots of these monsters stay at the end of their flight until their animation ends.
static bool StaysAtItsEnd(const Node& owner) {
    static const List<std::string> names = {"Glanel",   "Stine",    "Sangoma", "Advantea",
                                            "Canibrus", "Terakkno", "Kravios"};
    return names.Contains(owner.name);
}

// --- Flight

void EnemyBullet::OnFirstFrame() {
    bulletSpeed *= Mode::Now().shotSpeedFactor;
    if (node->name.find("popoco") != std::string::npos) bulletSpeed = .2f;
}

// Searches for the figure only when the owner has changed, as it is needed in each step.
Ref<SkeletonAnimation> EnemyBullet::OwnerFigure() {
    if (ownerOfFigure != enemy) {
        ownerOfFigure = enemy;
        ownerFigure = enemy->Get<SkeletonAnimation>();
    }
    return ownerFigure;
}

bool EnemyBullet::IsPaused() {
    auto owner = OwnerFigure();
    if (owner && owner->timeScale == 0) return true;
    auto& stage = GeneratorParent::forestGenerator;
    return stage && stage->petCutSceneCanvas && stage->petCutSceneCanvas->ChildCount() > 0;
}

bool EnemyBullet::AppearsAtTarget() const {
    return (isAttack1DirectToPlayer && IsAttack("Attack1")) || (isAttack2DirectToPlayer && IsAttack("Attack2")) ||
           (isSkillDirectToPlayer && IsAttack("Skill"));
}

Vec3 EnemyBullet::Goal() const {
    Vec3 at = node->Position(), goal = hasTarget ? targetPosition : Vec3(origPosition + distance, at.y, at.z);
    if (Mode::Now().shotDepthFollowsHeight) goal.z = goal.y;
    return goal;
}

void EnemyBullet::OnFixedStep() {
    if (!enemy) return node->SetActive(false);  // the attacker is gone
    if (IsPaused() || AppearsAtTarget()) return;
    if (!canMove) return OnFlightEnded();
    if (bulletSpeed <= 0) return;  // a shot without speed stays where it appeared until its animation ends
    Vec3 at = MoveTowards(node->Position(), Goal(), bulletSpeed);
    node->SetPosition(at);
    if (characterEnemy) {
        constexpr float reach = 1.5f;  // how far from the target's middle it can strike
        float wayLeft = std::abs(characterEnemy->Position().x - at.x) - reach;
        DrawBeside(*characterEnemy, wayLeft > bulletSpeed ? bulletSpeed / wayLeft : 1);
    }
    if (!HasArrived(at)) return;
    canMove = false;
    OnTargetReached();
}

bool EnemyBullet::HasArrived(Vec3 at) const {
    if (hasTarget) {
        constexpr float squaredTolerance = .3f;
        float wayLeft = (at - targetPosition).Length();
        return wayLeft * wayLeft < squaredTolerance;
    }
    constexpr float tolerance = .3f;
    float end = origPosition + distance;
    return distance > 0 ? at.x >= end - tolerance : at.x <= end + tolerance;
}

// Fighters are drawn beside the place where they stand (`DrawnApart`). So a shot is drawn from its shooter's picture to
// its target's. `part`: how much of the way from the one to the other it has flown in this step.
void EnemyBullet::DrawBeside(const Node& fighter, float part) {
    Vec2 aside = (fighter.DrawnPosition() - fighter.Position()).XY();
    node->drawnAside = node->drawnAside + (aside - node->drawnAside) * part;
}

void EnemyBullet::EndAt(const Node& fighter) {
    DrawBeside(fighter);  // it may have been aimed at another one
    DisableAnim();
}

void EnemyBullet::Detach() {
    Vec2 aside = (node->DrawnPosition() - node->Position()).XY();
    node->SetParent({});
    node->drawnAside = aside;
}

void EnemyBullet::OnFlightEnded() { DisableAnim(); }

void EnemyBullet::OnTargetReached() {
    if (!hasTarget && IsAttack("Skill")) {
        if (PetDamageName == "Hilera") return;  // it stays until its motion ends
        if (isSkillBaseOnDistance) PetSummon("Huay Chivo");
    }
    auto monster = enemy->Get<EnemyControlEvent>();
    if (isFromPet)
        node->SetActive(false);
    else if (!hasTarget && monster && monster->m_eMonsterType == EnemyControlEvent::EMonsterType::STAGE_BOSS)
        DisableAnim();
    else if (!StaysAtItsEnd(*enemy))
        DestroyObject();
}

void EnemyBullet::PetSummon(const std::string& petSummonName) {
    if (summon) summon(*this, petSummonName);
}

// --- Shots that appear at their target

float EnemyBullet::HeightReduction() const { return !IsAttack("Skill") && StaysAtItsEnd(*enemy) ? .5f : 0; }

// How far a shot is drawn before or behind its target.
static float DepthBeside(bool behind) { return behind ? .01f : -.01f; }

void EnemyBullet::Drop(Vec3 place, bool behind) {
    float y = node->Position().y + directToPlayerAddHeight - HeightReduction();
    if (auto monster = Mode::Now().walksOnTwoAxes ? enemy->Parent() : nullptr) y += place.y - monster->Position().y;
    node->SetPosition({place.x, y, place.z + DepthBeside(behind)});
}

void EnemyBullet::CheckDirectAttack() {
    DrawBeside(*enemy);  // it starts at its shooter's picture
    const Ref<Node> target = FindTarget();
    if (By("Amantia")) return AppearBelow(*target);  // in each of this monster's attacks
    // the companion Hilera's shots never appear at their target, whatever their settings say
    if (PetDamageName == "Hilera" || !AppearsAtTarget()) return;

    DrawBeside(*target);
    const Vec3 place = target->Position();
    if (!IsAttack("Skill"))
        AppearAsBlow(place);
    else if (isFromPet)
        AppearAsCompanionSkill(place);
    else
        Drop(place, IsSecondShot());  // a monster's skill ends with its pictures
}

// Returns the fighter that it was aimed at, else the own character. If there is none, it stays where it is.
Ref<Node> EnemyBullet::FindTarget() const {
    if (characterEnemy) return characterEnemy;
    auto player = PlayerController::playerController();
    return player ? player->parent : node;
}

void EnemyBullet::AppearBelow(const Node& target) {
    constexpr float lower = 2;
    constexpr bool behind = false;
    const Vec3 place = target.Position();
    DrawBeside(target);
    node->SetPosition({place.x, node->Position().y - lower, place.z + DepthBeside(behind)});
    CompleteAnimation();
}

void EnemyBullet::AppearAsBlow(Vec3 place) {
    Drop(place);
    if (IsAttack("Attack2") && By("Warlock")) Detach();
    CompleteAnimation();
}

void EnemyBullet::AppearAsCompanionSkill(Vec3 place) {
    const bool followsTarget = isBulletSkillFollowPosition && characterEnemy;
    if (followsTarget) {
        node->SetParent(characterEnemy);
        node->SetPosition({place.x, place.y + directToPlayerAddHeight, place.z + DepthBeside(IsSecondShot())});
    } else {
        Detach();
        const float x = isSkillBaseOnDistance ? baseOnDistanceValue : place.x;
        Drop({x, place.y, place.z}, IsSecondShot());
    }
    CompleteAnimation();
}

// The player shakes off a shot that is attached to him by pushing the stick up.
void EnemyBullet::OnFrame() {
    bool canBeAttached = isSkillDirectToPlayer && isBulletSkillFollowPosition && IsAttack("Skill");
    if (!canBeAttached || isDestroying || !enemy || IsPaused()) return;
    Ref<Node> holder = node->Parent();
    bool isOnPlayer = holder && holder->name.find("Player") != std::string::npos;
    auto stick = UGUIjoystick::Get();
    bool isShakenOff = isOnPlayer && stick && stick->Look(UGUIjoystick::EDirection::Up);
    if (!isShakenOff) return;
    StopAllTasks();
    Detach();
    isDestroying = true;
    StartTask(DelayDestroyObject());
}

// --- The end of a shot

void EnemyBullet::DisableAnim() {
    if (isStayAnimation || isFromPet) return;
    if (!By("popoco")) return node->SetActive(false);
    if (auto sheet = node->Get<SpriteSheetAnimation>(); sheet && !sheet->CheckCol) StartTask(Explode());
}

Task EnemyBullet::Explode() {
    auto sheet = node->Get<SpriteSheetAnimation>();
    sheet->CheckCol = true;
    canMove = false;
    MemoryPool_Sound::Instance()->NewItem("StageBosspopocoExplosion");
    co_await sheet->Explosionpopoco();
}

void EnemyBullet::DestroyObject() {
    if (isStayAnimation || HasDuration() || isDestroying) return;
    isDestroying = true;
    canMove = false;
    Detach();
    if (node->Active())
        StartTask(DelayDestroyObject());
    else
        isDestroying = false;
}

Task EnemyBullet::DelayDestroyObject() {
    if (node->name.find("EmmaBulletForest") != std::string::npos) co_return;
    if (isFromPet) co_await EndCompanionShot();
    node->SetActive(false);
}

// A companion's shot moves closer to its target and plays its end motion.
Task EnemyBullet::EndCompanionShot() {
    auto figure = node->Get<SkeletonAnimation>();
    if (!figure) {
        constexpr float outOfSight = 500;
        if (PetDamageName.find("Warlock") != std::string::npos && IsAttack("Attack2"))
            node->SetPosition({node->Position().x, outOfSight, node->Position().z});
        co_return;
    }
    std::string end = figure->AnimationName() + "End";
    figure->loop = false;
    figure->SetAnimationName(end);
    Vec3 at = node->Position();
    if (characterEnemy) {
        Vec3 target = characterEnemy->Position();
        node->SetPosition(Lerp(at, Vec3(target.x, at.y, target.z - .01f), bulletSpeed));
        DrawBeside(*characterEnemy);
    }
    if (SoundClip clip = MemoryPool_Sound::Find(PetDamageName + end)) SoundManager::PlaySFX(PetDamageName + end);
    co_await Seconds(figure->Duration(end) + .1f);
}

void EnemyBullet::CompleteAnimation() {
    if (node->Active()) StartTask(CompleteAnimationDelay());
}
Task EnemyBullet::CompleteAnimationDelay() {
    auto figure = node->Get<SkeletonAnimation>();
    if (baseOnDurationValue > 0)
        co_await Seconds(baseOnDurationValue);
    else if (figure)
        co_await Seconds(figure->Duration(figure->AnimationName()));
    if (isDestroying) co_return;
    isDestroying = true;
    Detach();
    co_await DelayDestroyObject();
}
