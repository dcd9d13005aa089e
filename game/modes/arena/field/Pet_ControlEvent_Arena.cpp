#include "game/modes/arena/field/Pet_ControlEvent_Arena.h"

#include <cmath>

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Mode.h"
#include "game/core/state/Stats.h"
#include "game/modes/arena/field/AIControlEvent_Arena.h"
#include "game/modes/arena/field/AIPlayerData.h"
#include "game/modes/arena/field/ArenaField.h"

FIELDS(Pet_ControlEvent_Arena, Pet_ControlEvent)

void Pet_ControlEvent_Arena::ApplyTeamPosition() {
    Pet_ControlEvent::ApplyTeamPosition();
    petMinusMovementDistance = 1;
    if (!isSummon && petPositionIndex >= 1 && petPositionIndex <= 4) petMovementDistance = IsInFrontRow() ? 13 : 10;
}

void Pet_ControlEvent_Arena::OnFixedStep() {
    if (isMyCompanion) node->SetPosition(ArenaField::Inside(node->Position()));
    // Set at each step, because other players' companions learn their side later.
    if (auto& bar = thisPetInfo->foregroundHp) bar->color = ArenaField::ColourOf(side);
    Pet_ControlEvent::OnFixedStep();
}

// --- Choosing a target

// The player's own companions fight only opponents on the screen. All others fight only while they are on the screen
// themselves.
bool Pet_ControlEvent_Arena::CanSee(const Combatant& foe) const {
    return player == PlayerControllerParent::GetController() ? foe.seen : IsOnScreen();
}

const Combatant* Pet_ControlEvent_Arena::Target() const {
    const Combatant* target = Pet_ControlEvent::Target();
    return target && CanSee(*target) ? target : nullptr;
}

const Combatant* Pet_ControlEvent_Arena::FindEnemy() {
    Vec3 at = node->Position();
    auto seen = [this](const Combatant& foe) { return CanSee(foe); };
    if (kind == PetKind::Assassin) return FindLowestScoreEnemy(seen, [](const Combatant& foe) { return foe.hp; });
    if (kind == PetKind::Tanker) return FindClosestEnemy(true);
    float farthest = kind == PetKind::Archer || kind == PetKind::Mage ? at.x + petAttack1Distance : 1e9f;
    return FindLowestScoreEnemy([&](const Combatant& foe) { return CanSee(foe) && foe.at.x <= farthest; },
                                [&](const Combatant& foe) { return Distance(foe.at, at); });
}

constexpr bool isPlayerTarget = false;  // for `PetAttack`: it strikes opponents only

// Whether the target is at the companion's height and within its reach. A companion that fights with a blade must not
// stand too near, because its blow would go past the target.
bool Pet_ControlEvent_Arena::CanStrike(Vec3 target) const {
    constexpr float heightReach = .15f, bladeLength = .6f;
    const Vec3 at = node->Position();
    const float reach = AttackReach(randomAttack), distance = std::abs(at.x - target.x);
    const bool fightsWithBlade = Near(), isTooNear = fightsWithBlade && distance < reach - bladeLength;
    return distance <= reach && std::abs(at.y - target.y) <= heightReach && !isTooNear;
}

// How far to the left a companion may go: it stays near its fighter.
float Pet_ControlEvent_Arena::LeftLimit() const {
    const float fighter = leader->Position().x, usualLimit = fighter - petMinusMovementDistance;
    const bool isAheadToTheLeft = !PlayerFacesRight() && IsInFrontRow();
    if (!isAheadToTheLeft) return usualLimit;
    return std::min(usualLimit, fighter + petMinusMovementDistance - petMovementDistance);
}

// Returns from which side it strikes: -1 from the left, or 1 from the right if the place on the left is too far from
// its fighter. If its place would be outside the field, it takes the other side.
float Pet_ControlEvent_Arena::SideToStrikeFrom(Vec3 target) const {
    constexpr float nearestShot = 4;
    const float reach = AttackReach(randomAttack);
    const bool isAimedAhead = randomAttack == skillAttack && isSkillBaseOnDistance;
    const bool shoots = attacks[std::size_t(randomAttack - 1)].shots > 0 && !isAimedAhead;
    const float leftPlace = target.x - (shoots ? nearestShot : reach);
    const float side = leftPlace >= LeftLimit() ? -1 : 1, place = target.x + side * reach;
    const bool isOutside = ArenaField::Inside({place, target.y}).x != place;
    return isOutside ? -side : side;
}

// Attacks its target if it can, otherwise walks there.
void Pet_ControlEvent_Arena::ChaseEnemy(const Combatant& target) {
    constexpr float wellInReach = .3f;
    if (randomAttack == skillAttack) SetCompanionSkillInUse(true);
    if (Mode::Now().isGuildWar) return GuildChaseEnemy(target);
    if (CanStrike(target.at)) {
        if (!IsBusy()) PetAttack(randomAttack, target.root, isPlayerTarget);
        return;
    }
    Run();
    const Vec3 foe = target.at;
    const float reach = AttackReach(randomAttack), side = SideToStrikeFrom(foe);
    FaceToDestination(foe.x + side * reach);
    Step({foe.x + side * (reach - wellInReach), foe.y, foe.y}, speed);
}

// Slugoom and FireSerpent leap onto the target of their skill, and can't be hit meanwhile. Slugoom lands behind it.
void Pet_ControlEvent_Arena::Begin(PetBehaviourEvent behaviour, const std::string& motion) {
    Pet_ControlEvent::Begin(behaviour, motion);
    if (motion != "Skill" || !targetEnemy || (OriginalName != "Slugoom" && OriginalName != "FireSerpent")) return;
    node->Get<Shape>()->SetEnabled(false);
    StartTask(Leap(targetEnemy));
}
void Pet_ControlEvent_Arena::FinishAction() {
    Pet_ControlEvent::FinishAction();
    node->Get<Shape>()->SetEnabled(true);
}
Task Pet_ControlEvent_Arena::Leap(Ref<Node> target) {
    const double fifth = pet->Duration("Skill") / 5;  // the skill strikes half way through
    Vec3 at = node->Position();
    co_await Seconds(fifth);
    if (!target) co_return;
    node->SetPosition({target->Position().x, at.y, at.z});
    co_await Seconds(fifth);
    auto figure = target ? target->GetInChildren<SkeletonAnimation>() : Ref<SkeletonAnimation>();
    if (!figure || OriginalName != "Slugoom") co_return;
    pet->flipX = figure->flipX;
    float behind = pet->flipX ? -petAttack1Distance : petAttack1Distance;
    node->SetPosition({target->Position().x + behind, at.y, at.z});
}

// The field of a guild war is higher, and nothing bounds it to the sides.
void Pet_ControlEvent_Arena::GuildChaseEnemy(const Combatant& target) {
    constexpr float heightReach = .15f;
    constexpr float wellInReach = .3f;
    constexpr float lowest = -56;
    constexpr float highest = 8.1f;
    const Vec3 at = node->Position(), foe = target.at;
    const float reach = AttackReach(randomAttack), height = std::clamp(foe.y, lowest, highest);
    if (std::abs(at.x - foe.x) <= reach && std::abs(at.y - height) <= heightReach) {
        if (!IsBusy()) PetAttack(randomAttack, target.root, isPlayerTarget);
        return;
    }
    Run();
    const bool standsLeft = foe.x - reach >= leader->Position().x - petMinusMovementDistance;
    const float side = standsLeft ? -1 : 1;
    FaceToDestination(foe.x + side * reach);
    Step({foe.x + side * (reach - wellInReach), height, height}, speed);
}

void Pet_ControlEvent_Arena::CheckDebuff(Pet_ControlEvent& struck) {
    // What it takes from opponents becomes, for a moment, a negative gift to companions: `CheckBuffForCompanion` reads
    // this companion's own values.
    PetSupport own = *this;
    static_cast<PetSupport&>(*this) = {};
    PetAdditionalAttackToCompanion = -own.PetSubtractAttackToEnemy;
    PetAdditionalDefToCompanion = -own.PetSubtractDefToEnemy;
    PetAdditionalMovementSpeedToCompanion = -own.PetSubtractMovementSpeedToEnemy;
    PetAdditionalAttackSpeedToCompanion = -own.PetSubtractAttackSpeedToEnemy;
    CheckBuffForCompanion(struck);
    static_cast<PetSupport&>(*this) = own;
}
void Pet_ControlEvent_Arena::CheckDebuff(PhotonControl& struck) {
    if (auto other = struck.node->Get<AIControlEvent_Arena>(); other && other->aiPlayerData) {
        auto lower = [](double& value, float by) { value -= std::nearbyint(by <= 1 ? value * by : by); };
        ArenaPlayerData& data = other->aiPlayerData->aiArenaData;
        lower(data.AttackMin, PetSubtractAttackToEnemy);
        lower(data.AttackMax, PetSubtractAttackToEnemy);
        lower(other->aiPlayerData->defence, PetSubtractDefToEnemy);
        return;
    }
    // The values of other players' characters are lowered by their own games.
    if (PlayerControllerParent::GetController() != &struck) return;
    auto lowerFor = [&](float seconds, PetBuff what, double fullValue, float by) {
        double share = by <= 1 ? by : std::min(by / std::max(fullValue, 1.), 1.);  // `ApplyBuff` takes no points
        if (by != 0) struck.ApplyBuff(what, petEquippedIndex, -share, seconds);
    };
    using namespace GameInformation;
    lowerFor(PetSubtractAttackToEnemyDuration, PetBuff::AttackDamage, AttackMax, PetSubtractAttackToEnemy);
    lowerFor(PetSubtractDefToEnemyDuration, PetBuff::Def, Defense, PetSubtractDefToEnemy);
}

// --- Staying near its fighter

void Pet_ControlEvent_Arena::ReturnNearPlayer() {
    constexpr float hurriesFrom = 19.5f, near = .15f, hurry = 1;
    StopWandering();
    Run();
    Vec3 to = leader->Position();
    const float distance = std::abs(node->Position().x - to.x);
    FaceToDestination(to.x + (PlayerFacesRight() ? petDistanceToPlayer : -petDistanceToPlayer));
    Step({to.x, to.y, to.y}, distance > hurriesFrom ? hurry : speed);
    if (std::abs(node->Position().x - to.x) <= near) isBackToPosition = false;  // it has arrived
}

void Pet_ControlEvent_Arena::Wander() {
    const bool hasPlaceToGo = isRandomFlee;
    if (!hasPlaceToGo) {
        isRandomFlee = true;
        // The front row strolls ahead of the fighter, the others behind him.
        const bool looksRight = PlayerFacesRight(), isInFront = IsInFrontRow();
        const float side = looksRight == isInFront ? 1 : -1;
        const bool mayGoFurther = looksRight && !isInFront;
        const float more = mayGoFurther ? petMinusMovementDistance : -petMinusMovementDistance;
        const float farthest = petMovementDistance * (isInFront ? .5f : 1) + more;
        Vec3 off{Random(1.f, std::max(farthest, 1.f)), Random(2.f, 3.f), 0};
        strollTarget = ArenaField::Inside(leader->Position() + off * side, .1f);
    }
    FaceToDestination(strollTarget.x);
    Step(strollTarget, speed);
    if (Distance(node->Position(), strollTarget) <= .1f) StartResting();
}
