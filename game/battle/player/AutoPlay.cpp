// The player's character fights by itself: it runs to the nearest monster, strikes blow after blow, and now and then
// uses a skill.
#include "game/battle/player/AutoPlay.h"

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

static bool CanFightRivals() { return Mode::Now().rivals && bossRaidPVPType != pvpType::Impossible; }

static bool IsAlive(const PlayerController& who, Ref<Node> target) {
    for (auto& stander : BattleField::OpponentsOf(who.side))
        if (target && stander.root == target) return stander.hp >= 1;
    return false;
}

void AutoPlay::Step(PlayerController& who, bool isAttacking) {
    if (isAttacking) {
        canChangeTarget = true;
        return;
    }
    if (who.totalJump == 1) who.isJump = true;
    if (!who.IsGrounded() || who.isPressJump) return;
    bool over = PlayerControlEvent::playerBehaviourEvent == Behaviour::Clear;
    if (BattleField::OpponentsOf(who.side).empty()) {
        if (over) who.ChangeFlipX(true);
        who.closestEnemyToPlayer = {};
        return who.Play(idle, true);
    }
    if (over) return who.Play(idle, true);
    Choose(who);
    if (who.closestEnemyToPlayer) return Fight(who);
    if (restEndTime > Time::now) return who.Play(idle, true);
    who.Play(runs, true, PlayerMovementSpeedTimescale);  // walks on until monsters come
    who.ChangeFlipX(true);
    who.Walk(1, 0);
}

// On an ordinary stage the target is always the nearest enemy. With two axes it only changes after a blow, and one
// choice in ten is a rest of half a second.
void AutoPlay::Choose(PlayerController& who) {
    constexpr double breath = .5;
    if (!Mode::Now().walksOnTwoAxes) return who.TargetNearestEnemy();
    if (restEndTime > Time::now || (!canChangeTarget && IsAlive(who, who.closestEnemyToPlayer))) return;
    canChangeTarget = false;
    if (CanFightRivals()) {
        if (IsAlive(who, who.closestEnemyToPlayer)) return;
    } else if (Chance::Part() >= .9f && canRest) {
        canRest = false;
        restEndTime = Time::now + breath;
        who.closestEnemyToPlayer = {};
        return;
    }
    canRest = true;
    who.TargetNearestEnemy();
}

void AutoPlay::Fight(PlayerController& who) {
    who.PlayerFaceToEnemy();
    if (who.player->AnimationName() != runs) {  // a run's first step goes to the left, wherever the target is
        who.Play(runs, true, PlayerMovementSpeedTimescale);
        return who.Walk(-1, 0);
    }
    const Mode& mode = Mode::Now();
    Vec3 at = who.parent->Position(), target = who.closestEnemyToPlayer->Position();
    // This boss is struck from farther away, except in the temple, where bosses are smaller.
    bool large = !mode.hasMonsterAreas && who.closestEnemyToPlayer->name.find("Salvathor") != std::string::npos;
    float reach = large ? 6.3f : 3.3f, above = mode.walksOnTwoAxes ? at.y - target.y : 0;
    int climb = 0;
    if (above > mode.heightTolerance)
        climb = -1;
    else if (above < -mode.heightTolerance)
        climb = 1;
    if (std::abs(at.x - target.x) > reach)
        who.Walk(who.player->flipX ? 1 : -1, climb);
    else if (climb)
        who.Walk(0, climb);
    else if (!who.controllerScreen->isUseCombo)
        Strike(who);
}

void AutoPlay::Strike(PlayerController& who) {
    if (!IsAlive(who, who.closestEnemyToPlayer)) return who.TargetNearestEnemy();
    if (Chance::Whole(1, 10) == 1 && TryCastSkill(who)) return;
    who.BeginAttack();
    who.AttackPressGround();
}

bool AutoPlay::TryCastSkill(PlayerController& who) {
    ControllerScreen& buttons = *who.controllerScreen;
    std::vector<int> ready;
    for (int slot = 0; TutorialDone() && slot < int(buttons.skillSlotTimer.size()); slot++)
        if (buttons.skillSlotTimer[std::size_t(slot)] <= 0 && buttons.HasManaFor(buttons.SkillNameOnButton(slot)))
            ready.push_back(slot);
    if (ready.empty()) return false;
    int slot = ready[std::size_t(Chance::Whole(0, int(ready.size()) - 1))];
    who.BeginAttack();
    buttons.DoSkill(buttons.SkillNameOnButton(slot), slot);
    return true;
}

// --- Choosing a target

void PlayerController::TargetNearestEnemy() { closestEnemyToPlayer = AutoPlayClosestEnemy(true); }

static Ref<Node> FindNearestLivingFighter(Vec3 from, const auto& standers, const auto& counts) {
    Ref<Node> nearest;
    float best = 1e30f;
    for (auto& stander : standers) {
        float far = (stander.at - from).Length();
        if (far < best && stander.hp >= 1 && counts(stander)) {
            best = far;
            nearest = stander.root;
        }
    }
    return nearest;
}

// Returns the temple's next area that has not been cleared, or null. Auto play fights only this area's monsters, not
// those that have come back to life in other areas.
static Ref<CooperativeDungeonSpawnPoint> Area() {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage) return {};
    for (int i = std::max(templeStageIndex, 0); i < stage->spawnPoints.Count(); i++)
        if (auto area = stage->spawnPoints[i]; !area->alreadyDeath && !area->IsAllDying()) return area;
    return {};
}

Ref<Node> PlayerController::AutoPlayClosestEnemy(bool includePlayer) {
    Vec3 from = parent->Position();
    auto rival = [](auto& stander) { return stander.kind != Combatant::Monster; };
    if (includePlayer)
        if (Ref<Node> found = FindNearestLivingFighter(from, BattleField::OpponentsOf(side), rival)) return found;
    auto area = Area();
    return FindNearestLivingFighter(from, BattleField::Of(Combatant::Monster), [&](auto& monster) {
        return !area || std::any_of(area->monsters.begin(), area->monsters.end(),
                                    [&](auto& resident) { return resident.monster == monster.root; });
    });
}

Ref<Node> PlayerController::FindClosestEnemy() {
    return FindNearestLivingFighter(parent->Position(), BattleField::Of(Combatant::Monster),
                                    [](auto& stander) { return stander.seen; });
}

void PlayerController::PlayerFaceToEnemy() {
    float gap = closestEnemyToPlayer ? closestEnemyToPlayer->Position().x - parent->Position().x : 1;
    if (gap != 0 && player->flipX != gap > 0) ChangeFlipX(gap > 0);
}

// "Tornado Slash" pulls the character to the nearest monster. With two axes it only chooses the target.
void PlayerController::DashToEnemy() {
    constexpr float step = .25f;
    if (!CanFightRivals()) closestEnemyToPlayer = FindClosestEnemy();
    if (!closestEnemyToPlayer || Mode::Now().walksOnTwoAxes) return;
    Vec3 at = parent->Position();
    float enemy = closestEnemyToPlayer->Position().x, apart = float(Random(3, 5));
    parent->SetPosition(MoveTowards(at, {enemy + (at.x > enemy ? apart : -apart), at.y, at.z}, step));
}
