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

static bool CanFightRivals() { return Mode::Now().rivals && bossRaidPVPType != pvpType::Impossible; }

static bool IsAlive(const PlayerController& who, Ref<Node> target) {
    for (auto& stander : BattleField::OpponentsOf(who.side))
        if (target && stander.root == target) return stander.hp >= 1;
    return false;
}

void AutoPlay::Step(PlayerController& who, bool isAttacking) {
    if (isAttacking) {
        canChangeTarget = true;  // after this blow
        return;
    }
    if (who.totalJump == 1) who.isJump = true;  // a player who takes over in the air can jump once more
    if (!who.IsGrounded() || who.isPressJump) return;
    const bool hasWon = PlayerControlEvent::playerBehaviourEvent == Behaviour::Clear;
    const bool hasEnemies = !BattleField::OpponentsOf(who.side).empty();
    if (!hasEnemies) return StandWithoutEnemies(who, hasWon);
    if (hasWon) return who.PlayIdle();
    ChooseTargetOrRest(who);
    const bool rests = restEndTime > Time::now;
    if (who.closestEnemyToPlayer)
        Fight(who);
    else if (rests)
        who.PlayIdle();
    else
        WalkOn(who);
}

void AutoPlay::StandWithoutEnemies(PlayerController& who, bool hasWon) {
    if (hasWon) who.ChangeFlipX(true);  // it looks to the right
    who.closestEnemyToPlayer = {};
    who.PlayIdle();
}

// To the right, until monsters come.
void AutoPlay::WalkOn(PlayerController& who) {
    who.PlayRun();
    who.ChangeFlipX(true);
    who.Walk(1, 0);
}

// On an ordinary stage the target is always the nearest enemy. With two axes it only changes after a blow, and one
// choice in ten is a rest of half a second, but never two in a row.
void AutoPlay::ChooseTargetOrRest(PlayerController& who) {
    constexpr double restSeconds = .5;
    if (!Mode::Now().walksOnTwoAxes) return who.TargetNearestEnemy();
    if (restEndTime > Time::now) return;
    bool targetLives = IsAlive(who, who.closestEnemyToPlayer);
    if (targetLives && !canChangeTarget) return;
    canChangeTarget = false;
    if (targetLives && CanFightRivals()) return;  // a rival is fought to the end
    bool rests = !CanFightRivals() && Chance::RandomFloat() >= .9f && canRest;
    canRest = !rests;
    if (!rests) return who.TargetNearestEnemy();
    restEndTime = Time::now + restSeconds;
    who.closestEnemyToPlayer = {};
}

static bool IsTargetInReach(const PlayerController& who) {
    const Node& target = *who.closestEnemyToPlayer;
    // This boss is struck from farther away, except in the temple, where bosses are smaller.
    const bool isLarge = !Mode::Now().hasMonsterAreas && target.name.find("Salvathor") != std::string::npos;
    const float reach = isLarge ? 6.3f : 3.3f;
    return std::abs(who.parent->Position().x - target.Position().x) <= reach;
}

// Returns 1 if the target stands higher than the character, -1 if it stands lower, 0 if it is on its level.
static int DirectionToTargetsLevel(const PlayerController& who) {
    const Mode& mode = Mode::Now();
    if (!mode.walksOnTwoAxes) return 0;
    const float height = who.closestEnemyToPlayer->Position().y - who.parent->Position().y;
    if (height > mode.heightTolerance) return 1;
    return height < -mode.heightTolerance ? -1 : 0;
}

void AutoPlay::Fight(PlayerController& who) {
    who.PlayerFaceToEnemy();
    if (!who.player->IsPlaying("[Battle] Running")) {
        who.PlayRun();
        return who.Walk(-1, 0);  // a run's first step goes to the left, wherever the target is
    }
    const int directionY = DirectionToTargetsLevel(who);
    if (!IsTargetInReach(who))
        who.Walk(who.player->flipX ? 1 : -1, directionY);
    else if (directionY != 0)
        who.Walk(0, directionY);
    else if (!who.controllerScreen->IsNextBlowOrdered())
        Strike(who);
}

void AutoPlay::Strike(PlayerController& who) {
    if (!IsAlive(who, who.closestEnemyToPlayer)) return who.TargetNearestEnemy();
    if (Chance::RandomInt(1, 10) == 1 && TryCastSkill(who)) return;
    who.BeginAttack();
    who.AttackPressGround();
}

bool AutoPlay::TryCastSkill(PlayerController& who) {
    if (!TutorialDone()) return false;
    ControllerScreen& buttons = *who.controllerScreen;
    std::vector<int> readyButtons;
    for (int button = 0; button < int(buttons.skillSlotTimer.size()); button++) {
        bool isCool = buttons.skillSlotTimer[std::size_t(button)] <= 0;
        if (isCool && buttons.HasManaFor(buttons.SkillNameOnButton(button))) readyButtons.push_back(button);
    }
    if (readyButtons.empty()) return false;
    int chosen = readyButtons[std::size_t(Chance::RandomInt(0, int(readyButtons.size()) - 1))];
    who.BeginAttack();
    buttons.DoSkill(buttons.SkillNameOnButton(chosen), chosen);
    return true;
}

// --- Choosing a target

void PlayerController::TargetNearestEnemy() {
    constexpr bool includingRivals = true;
    closestEnemyToPlayer = AutoPlayClosestEnemy(includingRivals);
}

static Ref<Node> FindNearestLivingFighter(Vec3 from, const auto& fighters, const auto& counts) {
    Ref<Node> nearest;
    float shortest = 1e30f;
    for (auto& fighter : fighters) {
        float distance = (fighter.at - from).Length();
        if (distance < shortest && fighter.hp >= 1 && counts(fighter)) {
            shortest = distance;
            nearest = fighter.root;
        }
    }
    return nearest;
}

// Returns the temple's next area that has not been cleared, or null. Auto play fights only this area's monsters, not
// those that have come back to life in other areas.
static Ref<CooperativeDungeonSpawnPoint> NextTempleArea() {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage) return {};
    for (int i = std::max(templeStageIndex, 0); i < stage->spawnPoints.Count(); i++)
        if (auto area = stage->spawnPoints[i]; !area->alreadyDeath && !area->IsAllDying()) return area;
    return {};
}

Ref<Node> PlayerController::AutoPlayClosestEnemy(bool includePlayer) {
    Vec3 from = parent->Position();
    if (includePlayer) {
        auto isRival = [](auto& fighter) { return fighter.kind != Combatant::Monster; };
        Ref<Node> rival = FindNearestLivingFighter(from, BattleField::OpponentsOf(side), isRival);
        if (rival) return rival;
    }
    auto area = NextTempleArea();
    auto livesThere = [&](auto& monster) {
        return !area || std::any_of(area->monsters.begin(), area->monsters.end(),
                                    [&](auto& resident) { return resident.monster == monster.root; });
    };
    return FindNearestLivingFighter(from, BattleField::Of(Combatant::Monster), livesThere);
}

Ref<Node> PlayerController::FindClosestEnemy() {
    return FindNearestLivingFighter(parent->Position(), BattleField::Of(Combatant::Monster),
                                    [](auto& stander) { return stander.seen; });
}

void PlayerController::PlayerFaceToEnemy() {
    float toEnemy = closestEnemyToPlayer ? closestEnemyToPlayer->Position().x - parent->Position().x : 1;
    bool isToTheRight = toEnemy > 0;  // also if there is no enemy
    if (toEnemy != 0 && player->flipX != isToTheRight) ChangeFlipX(isToTheRight);
}

// "Tornado Slash" pulls the character to the nearest monster. With two axes it only chooses the target.
void PlayerController::DashToEnemy() {
    constexpr float step = .25f;
    if (!CanFightRivals()) closestEnemyToPlayer = FindClosestEnemy();
    if (!closestEnemyToPlayer || Mode::Now().walksOnTwoAxes) return;
    Vec3 at = parent->Position();
    float enemyX = closestEnemyToPlayer->Position().x, apart = float(Random(3, 5));
    float besideEnemy = at.x > enemyX ? enemyX + apart : enemyX - apart;
    parent->SetPosition(MoveTowards(at, {besideEnemy, at.y, at.z}, step));
}
