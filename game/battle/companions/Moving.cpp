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
bool Pet_ControlEvent::IsOnPlayersRight() const { return PlayerFacesRight() == IsInFrontRow(); }

static float KeepInField(float x) {  // limits x to where the player can go
    auto [leftEnd, rightEnd] = Mode::Now().field;
    return Clamp(x, leftEnd, rightEnd);
}

float Pet_ControlEvent::PositionToDistance() const {
    // how far to the right of the player each place in the team is; the first row is for companions without a place
    static constexpr struct {
        float ifHeLooksRight, ifHeLooksLeft;
    } places[] = {{4, -5}, {7, -4}, {4, -2}, {-2, 4}, {-4, 7}};
    auto& place = places[std::clamp(petPositionIndex, 0, int(std::size(places)) - 1)];
    return KeepInField(leader->Position().x + (PlayerFacesRight() ? place.ifHeLooksRight : place.ifHeLooksLeft));
}
float Pet_ControlEvent::DistanceForRunning() const {
    if (IsInFrontRow()) return PlayerFacesRight() ? 3 : -2;
    return PlayerFacesRight() ? 2 : -3;
}

// Returns the spot at this x on the companion's way.
Vec3 Pet_ControlEvent::SpotAt(float x) const {
    Vec3 at = leader->Position();
    return Mode::Now().walksOnTwoAxes ? Vec3{x, at.y, at.y} : Vec3{x, node->Position().y, at.z};
}
void Pet_ControlEvent::Step(Vec3 to, float distance) { node->SetPosition(MoveTowards(node->Position(), to, distance)); }

void Pet_ControlEvent::FaceToDestination(float x) {
    float ownX = node->Position().x;
    if (x == ownX) return;
    pet->flipX = x > ownX;
    if (auto& bar = thisPetInfo->foregroundHp) bar->fillOrigin = pet->flipX;
}

// --- Back to its place

void Pet_ControlEvent::ReturnToPosition() {
    StopWandering();
    Run();
    Vec3 goal = SpotAt(PositionToDistance() + DistanceForRunning());
    FaceToDestination(goal.x);
    float runSpeed = speed + (randomSpeed - .5f) * speed * .5f;  // not all run equally fast
    float slowingDown = Distance(node->Position(), goal) * randomSpeed;
    float step = std::max(petMovementSpeed, std::min(slowingDown, runSpeed));
    if (!IsOnScreen()) {
        isBackToPosition = true;
        if (Here::IsSolo()) step *= 5;
    }
    Step(goal, step);
    bool isNearPlace = std::abs(node->Position().x - PositionToDistance()) <= std::abs(DistanceForRunning());
    if (isNearPlace) isBackToPosition = false;
}

// Runs along with the player, at a random distance from its place.
void Pet_ControlEvent::RunAlongsidePlayer() {
    StopWandering();
    Run();
    constexpr float speedToCatchUp = .3f;
    float place = PositionToDistance(), ahead = DistanceForRunning();
    FaceToDestination(place + ahead);
    bool isNearPlace = std::abs(node->Position().x - place) <= std::abs(ahead);
    if (!isNearPlace) randomSpeed = speedToCatchUp;
    Step(SpotAt(place + (isNearPlace ? ahead : Random(-ahead, ahead))), randomSpeed);
}
void Pet_ControlEvent::ReturnNearPlayer() {
    constexpr float far = 19.5f, fastStep = 1, tolerance = .15f;
    StopWandering();
    attackSpotOffset = {};
    if (!IsOnScreen()) isBackToPosition = true;
    float playerX = leader->Position().x;
    FaceToDestination(playerX + offsetFromPlayer);  // still the offset of the step before, so it turns after the player
    Run();
    offsetFromPlayer = PlayerFacesRight() ? petDistanceToPlayer : -petDistanceToPlayer;
    bool isFar = std::abs(node->Position().x - playerX) > far;
    Step(SpotAt(playerX + offsetFromPlayer), isFar ? fastStep : speed);
    bool hasArrived = std::abs(node->Position().x - playerX - offsetFromPlayer) <= tolerance;
    if (hasArrived) isBackToPosition = false;
}

// --- Up and down beside the player

void Pet_ControlEvent::PaceBesidePlayer() {
    constexpr float tolerance = .05f;
    const Ends ends = EndsOfPacing();
    Run();
    if (!isPacing) StartPacing(ends);
    const float goal = pacesRight ? ends.right : ends.left;
    FaceToDestination(goal);
    Step(SpotAt(goal), speed);
    const float x = node->Position().x;
    const bool hasArrived = pacesRight ? x >= goal - tolerance : x <= goal + tolerance;
    if (hasArrived && !MustReachPlayersHeight()) isPacing = false;  // in the next step it turns round
}

// The way is `petMovementDistance` long, and begins `petMinusMovementDistance` beyond the player.
Pet_ControlEvent::Ends Pet_ControlEvent::EndsOfPacing() const {
    const float playerX = leader->Position().x;
    const float left = IsOnPlayersRight() ? playerX - petMinusMovementDistance
                                          : playerX + petMinusMovementDistance - petMovementDistance;
    return {KeepInField(left), KeepInField(left + petMovementDistance)};
}

// At an end it turns round, elsewhere it goes on.
void Pet_ControlEvent::StartPacing(Ends ends) {
    isPacing = true;
    const float x = node->Position().x;
    const bool isAtLeft = x <= ends.left + 1, isAtRight = x >= ends.right - 1;
    const bool isWayShort = isAtLeft && isAtRight;
    if (isWayShort)
        pacesRight = !IsOnPlayersRight();
    else if (isAtLeft || isAtRight)
        pacesRight = isAtLeft;
}

// Where characters also walk up and down, it first comes to the player's height before it turns at the right end.
bool Pet_ControlEvent::MustReachPlayersHeight() const {
    constexpr float tolerance = .5f;
    if (!Mode::Now().walksOnTwoAxes || !pacesRight || !IsOnPlayersRight()) return false;
    return std::abs(node->Position().y - leader->Position().y) > tolerance;
}

// --- Without a target: it rests, or walks about on its side of the player

void Pet_ControlEvent::StartResting() {
    isResting = true;
    isWandering = isRandomFlee = false;
    remainingRestSeconds = pet->Duration("Idle");
}

void Pet_ControlEvent::RestOrWander() {
    if (!isResting && !isWandering) {
        if (Chance::RandomInt(1, 2) == 1) {
            StartResting();
        } else {
            isWandering = true;
            isRandomFlee = false;  // `Wander` chooses where to
        }
    }
    if (isResting) return Loop("Idle");
    Run();
    Wander();
}

void Pet_ControlEvent::Wander() {
    if (!isRandomFlee) {
        isRandomFlee = true;
        float side = IsOnPlayersRight() ? 1 : -1;
        float farthest = petMovementDistance - petMinusMovementDistance;
        randomFlee =
            KeepInField(leader->Position().x + side * Random(std::min(farthest, 1.f), std::max(farthest, 1.f)));
    }
    FaceToDestination(randomFlee);
    Step(SpotAt(randomFlee), speed);
    float beyond = node->Position().x - randomFlee;
    bool hasArrived = beyond >= -.015f && beyond <= .15f;
    if (hasArrived) StartResting();
}
