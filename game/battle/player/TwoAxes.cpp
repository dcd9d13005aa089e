// Walking in modes with two axes (temple, raid, tower): up means farther away, and there are no jumps.
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Mover.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/battle/rules/Mode.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"

using namespace GameInformation;

// One step to the right (1) or left (-1), up (1) or down (-1).
void PlayerController::Walk(int directionX, int directionY) {
    if (!Mode::Now().walks) return;
    if (!Mode::Now().walksOnTwoAxes) return MoveSideways(float(directionX) * RunSpeed());
    float stride = PlayerMovementSpeed * .1f;
    if (directionX) ChangeFlipX(directionX > 0);
    movement = {Mode::Now().horizontalSpeedFactor * PlayerMovementSpeed * float(directionX), stride * float(directionY),
                stride * float(directionY)};
    controller->Move(movement);
}

void PlayerController::MoveByJoystickOnTwoAxes() {
    auto stick = UGUIjoystick::Get();
    if (!stick) return;
    using enum UGUIjoystick::EDirection;
    auto way = stick->eDirection();
    int x = 0, y = 0;
    if (way == Right || way == RightUp || way == RightDown) x = 1;
    if (way == Left || way == LeftUp || way == LeftDown) x = -1;
    if (way == Up || way == RightUp || way == LeftUp) y = 1;
    if (way == Down || way == RightDown || way == LeftDown) y = -1;
    movement = {};
    if (x == 0 && y == 0) return PlayIdle();
    PlayRun();
    Walk(x, y);
}

// For modes without walking. If a skill or a heavy blow has moved the character, it goes back to its place. There it
// faces the nearest enemy, and in auto play it strikes an enemy in reach.
void PlayerController::HoldPosition() {
    if (IsAwayFromItsPlace()) return RunBackToItsPlace();  // a skill or a heavy blow has moved it
    TargetNearestEnemy();
    PlayerFaceToEnemy();
    if (isAutoPlay() && IsTargetInReach() && !controllerScreen->IsNextBlowOrdered())
        autoPlay->Strike(*this);
    else
        PlayIdle();
}

bool PlayerController::IsAwayFromItsPlace() const {
    constexpr float tolerance = .1f;
    const Vec3 at = parent->Position(), place = PlayerSpawner_Photon::templeSpawnPosition;
    const Vec3 way{place.x - at.x, place.y - at.y};
    return way.Length() > tolerance;
}

// One step of the way back.
void PlayerController::RunBackToItsPlace() {
    const Vec3 at = parent->Position(), place = PlayerSpawner_Photon::templeSpawnPosition;
    const float depth = place.y;  // as `MatchDepthToHeight` sets it
    const float stride = Mode::Now().horizontalSpeedFactor * PlayerMovementSpeed;
    ChangeFlipX(place.x > at.x);
    PlayRun();
    parent->SetPosition(MoveTowards(at, {place.x, place.y, depth}, stride));
}

bool PlayerController::IsTargetInReach() const {
    if (!closestEnemyToPlayer) return false;
    constexpr float reach = 3.3f;
    const Vec3 at = parent->Position(), enemy = closestEnemyToPlayer->Position();
    return std::abs(enemy.x - at.x) <= reach && std::abs(enemy.y - at.y) <= Mode::Now().heightTolerance;
}

// A character that stands higher is farther away.
void PlayerController::MatchDepthToHeight() {
    Vec3 at = parent->Position();
    parent->SetPosition({at.x, at.y, at.y});
}
