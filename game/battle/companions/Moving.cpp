// How a companion moves: it runs to its place beside the player, walks about on its side of him, and comes back. Speeds
// are in units for each fixed step.
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"

bool Pet_ControlEvent::PlayerFacesRight() const { return player->player && player->player->flipX; }

static float Inside(float x) {  // limits x to where the player can go
    Vec2 field = Mode::Now().field;
    return Clamp(x, field.x, field.y);
}

// If the player looks right, the front row stands 7 and 4 ahead of him, the back row 2 and 4 behind. If he looks left,
// it is 4 and 2 ahead, 4 and 7 behind.
float Pet_ControlEvent::PositionToDistance() const {
    int place = petPositionIndex, away;
    if (IsInFrontRow())
        away = PlayerFacesRight() ? 6 / place + 1 : -4 / place;
    else
        away = PlayerFacesRight() ? 4 - 2 * place : 3 * place - 5;
    return Inside(leader->Position().x + float(away));
}
float Pet_ControlEvent::DistanceForRunning() const {
    if (IsInFrontRow()) return PlayerFacesRight() ? 3 : -2;
    return PlayerFacesRight() ? 2 : -3;
}

Vec3 Pet_ControlEvent::To(float x) const {
    Vec3 at = leader->Position();
    return Mode::Now().walksOnTwoAxes ? Vec3{x, at.y, at.y} : Vec3{x, node->Position().y, at.z};
}
void Pet_ControlEvent::Step(Vec3 to, float distance) { node->SetPosition(MoveTowards(node->Position(), to, distance)); }

void Pet_ControlEvent::FaceToDestination(float x) {
    float own = node->Position().x;
    if (x == own) return;
    pet->flipX = x > own;
    if (auto& bar = thisPetInfo->foregroundHp) bar->fillOrigin = pet->flipX;
}

// --- Back to its place

void Pet_ControlEvent::ReturnToPosition() {
    StopWandering();
    Run();
    Vec3 goal = To(PositionToDistance() + DistanceForRunning());
    FaceToDestination(goal.x);
    float way = Distance(node->Position(), goal);
    float step = std::max(petMovementSpeed, std::min(way * randomSpeed, speed + (randomSpeed - .5f) * speed * .5f));
    if (!IsOnScreen()) {
        isBackToPosition = true;
        if (Here::IsSolo()) step *= 5;
    }
    Step(goal, step);
    if (std::abs(node->Position().x - PositionToDistance()) <= std::abs(DistanceForRunning())) isBackToPosition = false;
}

// Runs along with the player, at a random distance from its place.
void Pet_ControlEvent::RunAlongsidePlayer() {
    StopWandering();
    Run();
    float place = PositionToDistance(), ahead = DistanceForRunning();
    FaceToDestination(place + ahead);
    if (std::abs(node->Position().x - place) <= std::abs(ahead)) return Step(To(place + ahead), randomSpeed);
    randomSpeed = .3f;
    Step(To(place + Random(-ahead, ahead)), randomSpeed);
}
void Pet_ControlEvent::ReturnNearPlayer() {
    constexpr float far = 19.5f, near = .15f;
    StopWandering();
    attackSpotOffset = {};
    if (!IsOnScreen()) isBackToPosition = true;
    float x = leader->Position().x;
    FaceToDestination(x + offsetFromPlayer);
    Run();
    offsetFromPlayer = PlayerFacesRight() ? petDistanceToPlayer : -petDistanceToPlayer;
    Step(To(x + offsetFromPlayer), std::abs(node->Position().x - x) > far ? 1 : speed);
    if (std::abs(node->Position().x - x - offsetFromPlayer) <= near) isBackToPosition = false;
}

// --- Up and down beside the player

void Pet_ControlEvent::PaceBesidePlayer() {
    bool ahead = PlayerFacesRight() == IsInFrontRow();
    float x = leader->Position().x, at = node->Position().x;
    float left = ahead ? x - petMinusMovementDistance : x + petMinusMovementDistance - petMovementDistance;
    float right = Inside(left + petMovementDistance);
    left = Inside(left);
    Run();
    if (!isPacing) {
        isPacing = true;
        bool atLeft = at <= left + 1, atRight = at >= right - 1;
        if (atLeft || atRight) pacesRight = ahead ? !atRight : atLeft;
    }
    float end = pacesRight ? right : left;
    FaceToDestination(end);
    Step(To(end), speed);
    constexpr float near = .05f;
    at = node->Position().x;
    // Where characters also walk up and down: the greatest difference in height to the player at which a companion
    // ahead of him turns back at the right end.
    constexpr float level = .5f;
    bool low = pacesRight && ahead && Mode::Now().walksOnTwoAxes &&
               std::abs(node->Position().y - leader->Position().y) > level;
    if (!low && (pacesRight ? at >= end - near : at <= end + near)) isPacing = false;
}

// --- Without a target: it rests, or walks about on its side of the player

void Pet_ControlEvent::StartResting() {
    isResting = true;
    isWandering = isRandomFlee = false;
    remainingRestSeconds = pet->Duration("Idle");
}

void Pet_ControlEvent::RestOrWander() {
    if (!isResting && !isWandering) {
        if (Chance::Whole(1, 2) == 1)
            StartResting();
        else {
            isWandering = true;
            isRandomFlee = false;
        }
    }
    if (isResting) return Loop("Idle");
    Run();
    Wander();
}

void Pet_ControlEvent::Wander() {
    if (!isRandomFlee) {
        isRandomFlee = true;
        float side = PlayerFacesRight() == IsInFrontRow() ? 1 : -1, x = leader->Position().x;
        float farthest = petMovementDistance - petMinusMovementDistance;
        randomFlee = Inside(x + side * Random(std::min(farthest, 1.f), std::max(farthest, 1.f)));
    }
    FaceToDestination(randomFlee);
    Step(To(randomFlee), speed);
    if (float off = node->Position().x - randomFlee; off >= -.015f && off <= .15f) StartResting();
}
