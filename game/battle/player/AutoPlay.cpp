// The player's character fights by itself: to the nearest monster, then a skill now and then, else blow after blow.
#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"

using namespace GameInformation;
using Behaviour = PlayerControlEvent::PlayerBehaviourEvent;

constexpr const char *idle = "[Battle] Idle1", *runs = "[Battle] Running";

void PlayerController::AutoPlay() {
    if (totalJump == 1) isJump = true;
    if (!Grounded() || isPressJump) return;
    Behaviour doing = PlayerControlEvent::playerBehaviourEvent;
    if (!isAutoPlay() || doing == Behaviour::Clear) return Play(idle, true);
    LookForTarget();
    if (closestEnemyToPlayer) return Fight();
    if (BattleField::Of(Stander::Monster).empty()) return Play(idle, true);
    Play(runs, true, PlayerMovementSpeedTimescale);  // on to whoever comes
    ChangeFlipX(true);
    Press(RunSpeed());
}

void PlayerController::LookForTarget() {
    if (!closestEnemyToPlayer && randomAttackTimerAutoPlay <= 0) randomToAttackAgainAutoPlay = true;
    if (!std::exchange(randomToAttackAgainAutoPlay, false)) return;
    randomValueAttackAutoPlay = Chance::Part();
    closestEnemyToPlayer = AutoPlayClosestEnemy(false);
}

void PlayerController::Fight() {
    PlayerFaceToEnemy();
    if (player->AnimationName() != runs) {  // it shifts its weight first
        Play(runs, true, PlayerMovementSpeedTimescale);
        return Press(-RunSpeed());
    }
    std::string target = closestEnemyToPlayer->name;
    float reach = target.find("Salvathor") == target.npos ? 3.3f : 6.3f;
    float away = std::abs(parent->Position().x - closestEnemyToPlayer->Position().x);
    if (away <= reach) {
        if (!controllerScreen->isUseCombo) Strike();
        return;
    }
    Press((player->flipX ? 1.f : -1.f) * RunSpeed());
    isReadyAttackAutoPlay = true;
}

void PlayerController::Strike() {
    bool alive = false;
    for (auto& monster : BattleField::Of(Stander::Monster)) alive |= monster.root == closestEnemyToPlayer;
    if (!alive) {
        closestEnemyToPlayer = AutoPlayClosestEnemy(false);
        PlayerControlEvent::playerBehaviourEvent = Behaviour::Walk;
        isReadyAttackAutoPlay = true;
        return;
    }
    PlayerControlEvent::playerBehaviourEvent = Behaviour::Attack;
    isReadyAttackAutoPlay = false;
    FindAllEnemySeenInCameraWhenAttack();
    int slot = IsForestTutorialDones ? PlayerControlEvent::playerControlEvent()->AutoPlayRandomAttack() : 4;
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

Ref<Node> PlayerController::AutoPlayClosestEnemy(bool includePlayer) {
    Vec3 from = parent->Position();
    if (includePlayer) {
        auto rival = [this](auto& stander) { return rivals.Contains(stander.root); };
        if (Ref<Node> found = Nearest(from, BattleField::Of(Stander::Character), rival)) return found;
    }
    return Nearest(from, BattleField::Of(Stander::Monster), [](auto&) { return true; });
}

Ref<Node> PlayerController::FindClosestEnemy() {
    return Nearest(parent->Position(), BattleField::Of(Stander::Monster), [](auto& stander) { return stander.seen; });
}

void PlayerController::PlayerFaceToEnemy() {
    float gap = closestEnemyToPlayer ? closestEnemyToPlayer->Position().x - parent->Position().x : 1;
    if (gap != 0 && player->flipX != gap > 0) ChangeFlipX(gap > 0);
}

// The whirl of a skill draws the player after the nearest monster.
void PlayerController::DashToEnemy() {
    constexpr float step = .25f;
    closestEnemyToPlayer = FindClosestEnemy();
    if (!closestEnemyToPlayer) return;
    Vec3 at = parent->Position();
    float enemy = closestEnemyToPlayer->Position().x, apart = float(Random(3, 5));
    parent->SetPosition(MoveTowards(at, {enemy + (at.x > enemy ? apart : -apart), at.y, at.z}, step));
}

void PlayerController::ActivePKTargetList(bool add) {
    auto me = playerController();
    if (!me || OwnedHere()) return;
    if (!add)
        me->rivals.Remove(parent);
    else if (!me->rivals.Contains(parent))
        me->rivals.Add(parent);
}
