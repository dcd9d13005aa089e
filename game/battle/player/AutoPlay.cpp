// The player's character fights by itself: to the nearest monster, then a skill now and then, else blow after blow.
#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"

using namespace GameInformation;
using Behaviour = PlayerControlEvent::PlayerBehaviourEvent;

constexpr const char *idle = "[Battle] Idle1", *runs = "[Battle] Running";

static bool AmongRivals() { return bossRaidPVPType != pvpType::Impossible; }

void PlayerController::AutoPlay() {
    if (totalJump == 1) isJump = true;
    if (!Grounded() || isPressJump) return;
    bool over = PlayerControlEvent::playerBehaviourEvent == Behaviour::Clear;
    if (BattleField::Against(side).empty()) {
        if (over) ChangeFlipX(true);
        closestEnemyToPlayer = {};
        return Play(idle, true);
    }
    if (!isAutoPlay() || over) return Play(idle, true);
    LookForTarget();
    if (closestEnemyToPlayer) return Fight();
    if (randomAttackTimerAutoPlay > 0) return Play(idle, true);  // catches its breath
    Play(runs, true, PlayerMovementSpeedTimescale);              // on to whoever comes
    ChangeFlipX(true);
    Walk(1, 0);
}

// On an ordinary stage always the nearest. Where one walks up and down too, it stays with one until a blow is over, and
// every tenth choice is half a second's rest.
void PlayerController::LookForTarget() {
    if (!Mode::Now().twoAxes) return TakeNearest();
    if (!closestEnemyToPlayer && randomAttackTimerAutoPlay <= 0) randomToAttackAgainAutoPlay = true;
    if (!std::exchange(randomToAttackAgainAutoPlay, false)) return;
    if (AmongRivals()) {
        if (IsAlive(closestEnemyToPlayer)) return;
    } else if (Chance::Part() >= .9f && std::exchange(idleAutoPlay, false)) {
        randomAttackTimerAutoPlay = .5f;
        closestEnemyToPlayer = {};
        return;
    }
    idleAutoPlay = true;
    TakeNearest();
}

void PlayerController::TakeNearest() { closestEnemyToPlayer = AutoPlayClosestEnemy(true); }

void PlayerController::Fight() {
    PlayerFaceToEnemy();
    if (player->AnimationName() != runs) {  // it shifts its weight first
        Play(runs, true, PlayerMovementSpeedTimescale);
        return Walk(-1, 0);
    }
    const Mode& mode = Mode::Now();
    Vec3 at = parent->Position(), target = closestEnemyToPlayer->Position();
    // In the temple nobody is that large.
    bool large = !mode.areas && closestEnemyToPlayer->name.find("Salvathor") != std::string::npos;
    float reach = large ? 6.3f : 3.3f, above = mode.twoAxes ? at.y - target.y : 0;
    int climb = above > mode.band ? -1 : above < -mode.band ? 1 : 0;
    if (std::abs(at.x - target.x) <= reach) {
        if (climb)
            Walk(0, climb);
        else if (!controllerScreen->isUseCombo)
            Strike();
        return;
    }
    Walk(player->flipX ? 1 : -1, climb);
    isReadyAttackAutoPlay |= mode.readyOnTheWay;
}

bool PlayerController::IsAlive(Ref<Node> target) const {
    for (auto& stander : BattleField::Against(side))
        if (target && stander.root == target) return stander.hp >= 1;
    return false;
}

void PlayerController::Strike() {
    if (!IsAlive(closestEnemyToPlayer)) {
        TakeNearest();
        PlayerControlEvent::playerBehaviourEvent = Behaviour::Walk;
        isReadyAttackAutoPlay = true;
        return;
    }
    isReadyAttackAutoPlay = false;
    StrikeOut();
    int slot = TutorialDone() ? PlayerControlEvent::playerControlEvent()->AutoPlayRandomAttack() : 4;
    std::string skill = slot < 4 ? controllerScreen->SkillOf(slot) : "";
    if (!skill.empty() && controllerScreen->CanPay(skill))
        controllerScreen->DoSkill(skill, slot);
    else
        AttackPressGround();
}

// --- Whom

static Ref<Node> Nearest(Vec3 from, const auto& standers, const auto& counts) {
    Ref<Node> nearest;
    float best = 1e30f;
    for (auto& stander : standers) {
        float far = (stander.at - from).Length();
        if (far < best && stander.hp >= 1 && counts(stander)) best = far, nearest = stander.root;
    }
    return nearest;
}

// In the temple those of the area that is fought for come first.
static Ref<CooperativeDungeonSpawnPoint> Area() {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage) return {};
    for (int i = std::max(templeStageIndex, 0); i < stage->spawnPoints.Count(); i++)
        if (!stage->spawnPoints[i]->IsAllDying()) return stage->spawnPoints[i];
    return {};
}

Ref<Node> PlayerController::AutoPlayClosestEnemy(bool includePlayer) {
    Vec3 from = parent->Position();
    auto rival = [](auto& stander) { return stander.kind != Stander::Monster; };
    if (includePlayer)
        if (Ref<Node> found = Nearest(from, BattleField::Against(side), rival)) return found;
    auto area = Area();
    return Nearest(from, BattleField::Of(Stander::Monster), [&](auto& monster) {
        return !area || std::any_of(area->monsters.begin(), area->monsters.end(),
                                    [&](auto& resident) { return resident.monster == monster.root; });
    });
}

Ref<Node> PlayerController::FindClosestEnemy() {
    return Nearest(parent->Position(), BattleField::Of(Stander::Monster), [](auto& stander) { return stander.seen; });
}

void PlayerController::PlayerFaceToEnemy() {
    float gap = closestEnemyToPlayer ? closestEnemyToPlayer->Position().x - parent->Position().x : 1;
    if (gap != 0 && player->flipX != gap > 0) ChangeFlipX(gap > 0);
}

// The whirl of a skill draws the player after the nearest monster; where one walks up and down too, it only aims.
void PlayerController::DashToEnemy() {
    constexpr float step = .25f;
    if (!AmongRivals()) closestEnemyToPlayer = FindClosestEnemy();
    if (!closestEnemyToPlayer || Mode::Now().twoAxes) return;
    Vec3 at = parent->Position();
    float enemy = closestEnemyToPlayer->Position().x, apart = float(Random(3, 5));
    parent->SetPosition(MoveTowards(at, {enemy + (at.x > enemy ? apart : -apart), at.y, at.z}, step));
}
