#include "game/battle/older/Pet_ControlEvent_AI.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/PetRecord.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Here.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Stats.h"

PART_RECORD(PetNumbers, origPetHp, petAtkMin, petAtkMax, petDef, petLevel, petStar)
FIELDS(Pet_ControlEvent_AI, Pet_ControlEvent, numbers, petName, petTypeName, petEquippedIndex, origSkillCooldown,
       isSummon, summonTime, petPositionIndex, premiumCompanion, petSkillDamageMultiplier, petMovementSpeed,
       petMovementSpeedTimeScale, petAttackSpeedTimeScale, petAttack1Distance, petAttack2Distance, petSkillDistance,
       petMovementDistance, petDistanceToPlayer, petMinusMovementDistance, skillBuffIncludeItself,
       skillBuffIncludeCompanion, skillBuffIncludePlayer, skillDebuff, isBulletSkillFollowPosition, isSkillAOEOnAndOff,
       PetHpRequiredToPlayer, PetHpRegenRequiredToPlayer, PetMpRequiredToPlayer, PetMpRegenRequiredToPlayer,
       PetAdditionalHpToPlayer, PetAdditionalMpToPlayer, PetAdditionalHpRegenToPlayer,
       PetAdditionalHpRegenToPlayerDuration, PetAdditionalMpRegenToPlayer, PetAdditionalMpRegenToPlayerDuration,
       PetAdditionalAttackDamageToPlayer, PetAdditionalAttackDamageToPlayerDuration, PetAdditionalAttackSpeedToPlayer,
       PetAdditionalAttackSpeedToPlayerDuration, PetAdditionalCritDamageToPlayer,
       PetAdditionalCritDamageToPlayerDuration, PetAdditionalCritRateToPlayer, PetAdditionalCritRateToPlayerDuration,
       PetAdditionalSkillBonusDamageToPlayer, PetAdditionalSkillBonusDamageToPlayerDuration,
       PetAdditionalHitRateToPlayer, PetAdditionalHitRateToPlayerDuration, PetAdditionalDefToPlayer,
       PetAdditionalDefToPlayerDuration, PetAdditionalDodgeRateToPlayer, PetAdditionalDodgeRateToPlayerDuration,
       PetAdditionalArmorPointsToPlayer, PetAdditionalArmorPointsToPlayerDuration, PetAdditionalReturnDamageToPlayer,
       PetAdditionalReturnDamageToPlayerDuration, PetAdditionalPoisonToPlayer, PetAdditionalPoisonToPlayerDuration,
       PetAdditionalStunToPlayer, PetAdditionalStunToPlayerDuration, PetAdditionalFreezeToPlayer,
       PetAdditionalFreezeToPlayerDuration, PetAdditionalAbsorbDamageToPlayer,
       PetAdditionalAbsorbDamageToPlayerDuration, PetAdditionalHpToCompanion, PetAdditionalDefToCompanion,
       PetAdditionalDefToCompanionDuration, PetAdditionalCritRateToCompanion, PetAdditionalCritRateToCompanionDuration,
       PetAdditionalCritDamageToCompanion, PetAdditionalCritDamageToCompanionDuration,
       PetAdditionalMovementSpeedToCompanion, PetAdditionalMovementSpeedToCompanionDuration,
       PetAdditionalAttackSpeedToCompanion, PetAdditionalAttackSpeedToCompanionDuration, PetAdditionalAttackToCompanion,
       PetAdditionalAttackToCompanionDuration, PetAdditionalReturnDamageToCompanion,
       PetAdditionalReturnDamageToCompanionDuration, PetSubtractHpToEnemy, PetSubtractDefToEnemy,
       PetSubtractDefToEnemyDuration, PetSubtractCritRateToEnemy, PetSubtractCritRateToEnemyDuration,
       PetSubtractCritDamageToEnemy, PetSubtractCritDamageToEnemyDuration, PetSubtractMovementSpeedToEnemy,
       PetSubtractMovementSpeedToEnemyDuration, PetSubtractAttackSpeedToEnemy, PetSubtractAttackSpeedToEnemyDuration,
       PetSubtractAttackToEnemy, PetSubtractAttackToEnemyDuration)

Pet_ControlEvent_AI::Pet_ControlEvent_AI() {
    petMovementSpeedTimeScale = petAttackSpeedTimeScale = 1;
    exitMotion = "Exit";
    resistsKnockback = true;
}

void Pet_ControlEvent_AI::OnCreated() {
    OriginalName = PetRecord::RemoveDigitsAndSpaces(petName);
    thisPetInfo = node->Get<Pet_Info>();
    static_cast<PetNumbers&>(*thisPetInfo) = numbers;
    thisPetInfo->tempPetHp = numbers.origPetHp;
    Pet_ControlEvent::OnCreated();
}

void Pet_ControlEvent_AI::OnFirstFrame() {
    Pet_ControlEvent::OnFirstFrame();
    if (isMyCompanion)
        Here::SendCall(*this, "InstantiatePetData",
                       {petDistanceToPlayer, petDistanceToPlayer, petMovementDistance, petMinusMovementDistance,
                        petAttack1Distance, petAttack2Distance, petSkillDistance,
                        PetAdditionalAbsorbDamageToPlayerDuration, ViewId()},
                       RoomTarget::OthersBuffered);
}

void Pet_ControlEvent_AI::PetTakeDamage(Ref<EnemyControlEvent> enemy, double totalEnemyDamage, const std::string&,
                                        const std::string&) {
    Pet_ControlEvent::PetTakeDamage(enemy, totalEnemyDamage);
}

float Pet_ControlEvent_AI::PositionToDistance() const {
    int place = petPositionIndex;
    int away = IsInFrontRow() ? (PlayerFacesRight() ? 8 / place : -6 / place)
                              : (PlayerFacesRight() ? 6 - 3 * place : 4 * place - 8);
    return leader->Position().x + float(away);
}
float Pet_ControlEvent_AI::FollowSpeed() const { return GameInformation::PlayerMovementSpeed * .3f; }

// --- Choosing a target

bool Pet_ControlEvent_AI::IsInWalkingRange(float x) const {
    float from = leader->Position().x, off = petMinusMovementDistance, wide = petMovementDistance;
    bool right = PlayerFacesRight() == IsInFrontRow();
    float low = right ? from - off : from + off - wide;
    return x > low && x < low + wide;
}

const Combatant* Pet_ControlEvent_AI::Target() const {
    const Combatant* held = Pet_ControlEvent::Target();
    return held && held->seen ? held : nullptr;
}

const Combatant* Pet_ControlEvent_AI::FindEnemy() {
    if (kind == PetKind::Tanker) return FindEnemyToGuardAgainst();
    if (!IsInWalkingRange(node->Position().x)) return nullptr;
    return ChooseEnemyInReach([this](float x) { return IsInWalkingRange(x); }, kind == PetKind::Assassin);
}

// Returns the monster nearest to the player if it is within the companion's walking range, else the target of the
// weakest other companion. Null if there is neither.
const Combatant* Pet_ControlEvent_AI::FindEnemyToGuardAgainst() const {
    if (!IsInWalkingRange(node->Position().x)) return nullptr;
    const Combatant* near = FindClosestEnemy(true);
    if (near && IsInWalkingRange(near->at.x)) return near;
    double weakest = 0;
    Ref<Node> theirs;
    for (auto* other : AllOnField()) {
        double hp = other->thisPetInfo->tempPetHp;
        if (other == this || hp < 1 || !other->targetEnemy || !IsInWalkingRange(other->targetEnemy->Position().x))
            continue;
        if (!theirs || hp < weakest) {
            theirs = other->targetEnemy;
            weakest = hp;
        }
    }
    for (auto& foe : BattleField::OpponentsOf(side))
        if (theirs && foe.root == theirs) return &foe;
    return nullptr;
}

// Attacks from the player's side of the target if it can. An attack with shots may start anywhere between 4 units and
// its reach.
void Pet_ControlEvent_AI::ChaseEnemy(const Combatant& target) {
    constexpr float off = .15f;
    if (randomAttack == 3) SetCompanionSkillInUse(true);
    float x = node->Position().x, reach = AttackReach(randomAttack), from = leader->Position().x;
    bool shoots = attacks[std::size_t(randomAttack - 1)].shots > 0 && !(randomAttack == 3 && isSkillBaseOnDistance);
    float nearest = shoots && !Near() ? std::min(4.f, reach) : reach, way = std::abs(x - target.at.x);
    if (way >= nearest - off && way <= reach + off) {
        if (!IsBusy()) PetAttack(randomAttack, target.root, false);
        return;
    }
    bool left = target.at.x - nearest >= from - petMinusMovementDistance ||
                (!PlayerFacesRight() && IsInFrontRow() &&
                 target.at.x - nearest >= from + petMinusMovementDistance - petMovementDistance);
    Run();
    float to = target.at.x + (left ? -reach : reach);
    FaceToDestination(to);
    Step(SpotAt(to), speed);
}

// --- What some companions do differently

void Pet_ControlEvent_AI::Begin(PetBehaviourEvent behaviour, const std::string& motion) {
    Pet_ControlEvent::Begin(behaviour, motion);
    if (motion != "Skill") return;
    // during its skill it is under the ground
    if (OriginalName == "FireSerpent") node->Get<Shape>()->SetEnabled(false);
    if (OriginalName == "Malus") {
        action.Stop();
        action = StartTask(PlaySkillEnd());
    }
}
void Pet_ControlEvent_AI::FinishAction() {
    Pet_ControlEvent::FinishAction();
    if (OriginalName == "FireSerpent") node->Get<Shape>()->SetEnabled(true);
}
Task Pet_ControlEvent_AI::PlaySkillEnd() {
    co_await Seconds(pet->Duration("Skill"));
    PetAnim("SkillEnd", false);
    co_await CompleteAnim("SkillEnd");
}

void Pet_ControlEvent_AI::Shoot(const std::string& motion, Ref<Node> whom, int shot, float skillX) {
    bool jumps = OriginalName == "Slugoom";
    if (jumps || (OriginalName == "FireSerpent" && motion == "Skill")) node->SetPosition(SpotAt(whom->Position().x));
    if (!jumps) Pet_ControlEvent::Shoot(shot > 1 && motion == "Attack1" ? "Atttack11" : motion, whom, shot, skillX);
}

// --- The chain of steps

CustomAI::CustomAI(std::function<bool()> func, BehaviorState behaviorState, CustomAI* node,
                   std::function<void()> action)
    : may(std::move(func)), act(std::move(action)), next(node), state(behaviorState) {
    if (node) node->before = this;
}

void CustomAI::Start() {
    staticState = state;
    CoroutineHandler::Instance()->RunCoroutine(Run(this, 0));
}

// The first step back runs at once, each further one a frame later. Otherwise two steps that start each other would
// hang the game.
Task CustomAI::Run(CustomAI* step, int back) {
    if (back > 1) co_await NextFrame();
    if (!step->may) co_return;
    bool goes = step->may();
    CustomAI* other = goes ? step->next : step->before;
    if (other) {
        staticState = other->state;
        CoroutineHandler::Instance()->RunCoroutine(Run(other, goes ? back : back + 1));
    }
    if (CustomAI* acts = goes ? step : other; acts && acts->act) acts->act();
}
