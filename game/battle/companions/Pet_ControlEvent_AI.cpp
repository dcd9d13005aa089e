#include "game/battle/companions/Pet_ControlEvent_AI.h"

#include "game/battle/companions/PetRecord.h"
#include "game/battle/rules/BattleField.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Stats.h"

RECORD(PetNumbers, origPetHp, petAtkMin, petAtkMax, petDef, petLevel, petStar)
FIELDS(Pet_ControlEvent_AI, Pet_ControlEvent, numbers, petName, petTypeName, petPositionIndex, petEquippedIndex,
       origSkillCooldown, petMovementDistance, petMinusMovementDistance, petAttack1Distance, petAttack2Distance,
       petSkillDistance, petMovementSpeed, petSkillDamageMultiplier, isSummon, summonTime)

void Pet_ControlEvent_AI::OnCreated() {
    OriginalName = PetRecord::Plain(petName);
    petMovementSpeedTimeScale = petAttackSpeedTimeScale = 1;
    thisPetInfo = node->Get<Pet_Info>();
    static_cast<PetNumbers&>(*thisPetInfo) = numbers;
    thisPetInfo->tempPetHp = numbers.origPetHp;
    float strip = petMinusMovementDistance;
    Pet_ControlEvent::OnCreated();
    petMinusMovementDistance = strip;
}

float Pet_ControlEvent_AI::PositionToDistance() const {
    int place = petPositionIndex;
    int away = InFront() ? (PlayerFaces() ? 8 / place : -6 / place) : (PlayerFaces() ? 6 - 3 * place : 4 * place - 8);
    return leader->Position().x + float(away);
}
float Pet_ControlEvent_AI::FollowSpeed() const { return GameInformation::PlayerMovementSpeed * .3f; }

// --- Whom it fights

bool Pet_ControlEvent_AI::InStrip(float x) const {
    float from = leader->Position().x, off = petMinusMovementDistance, wide = petMovementDistance;
    bool right = PlayerFaces() == InFront();
    float low = right ? from - off : from + off - wide;
    return x > low && x < low + wide;
}

// The nearest, or for some the weakest, in its strip; one outside it only if an attack reaches that far.
const Stander* Pet_ControlEvent_AI::FindEnemy() {
    if (kind == PetKind::Tanker) return FindForOthers();
    Vec3 from = node->Position();
    if (!InStrip(from.x)) return nullptr;
    const Stander* best = nullptr;
    double least = 0;
    for (auto& foe : BattleField::Of(Stander::Monster)) {
        if (foe.hp < 1 || !foe.seen) continue;
        int reaching = 0;
        for (int attack = 1; attack <= 3; attack++)
            if (attacks[std::size_t(attack - 1)].shots > 0 && std::abs(foe.at.x - from.x) <= Reach(attack) &&
                (attack < 3 || IsSkillFree()))
                reaching = attack;
        bool inside = InStrip(foe.at.x);
        double worth = kind == PetKind::Assassin ? foe.hp : Distance(foe.at, from);
        if ((!inside && !reaching) || (best && worth >= least)) continue;
        best = &foe, least = worth;
        if (!inside) randomAttack = reaching;
    }
    if (randomAttack == 3) ClaimSkill(true);
    return best;
}

// Whoever comes near the player; else whom the weakest of the others fights.
const Stander* Pet_ControlEvent_AI::FindForOthers() const {
    if (!InStrip(node->Position().x)) return nullptr;
    const Stander* near = FindClosestEnemy(true);
    if (near && InStrip(near->at.x)) return near;
    double weakest = 0;
    Ref<Node> theirs;
    for (auto* other : AllHere()) {
        double hp = other->thisPetInfo->tempPetHp;
        if (other == this || hp < 1 || !other->targetEnemy || !InStrip(other->targetEnemy->Position().x)) continue;
        if (!theirs || hp < weakest) theirs = other->targetEnemy, weakest = hp;
    }
    for (auto& foe : BattleField::Of(Stander::Monster))
        if (theirs && foe.root == theirs) return &foe;
    return nullptr;
}

// From the player's side if it can: an attack with shots may start anywhere between 4 and its reach.
void Pet_ControlEvent_AI::ChaseEnemy(const Stander& target) {
    constexpr float off = .15f;
    float x = node->Position().x, reach = Reach(randomAttack), from = leader->Position().x;
    bool shoots = attacks[std::size_t(randomAttack - 1)].shots > 0 && !(randomAttack == 3 && isSkillBaseOnDistance);
    float nearest = shoots && !Near() ? 4 : reach, way = std::abs(x - target.at.x);
    if (way >= nearest - off && way <= reach + off) {
        if (!IsBusy()) PetAttack(randomAttack, target.root, false);
        return;
    }
    bool left =
        target.at.x - nearest >= from - petMinusMovementDistance ||
        (!PlayerFaces() && InFront() && target.at.x - nearest >= from + petMinusMovementDistance - petMovementDistance);
    Run();
    float to = target.at.x + (left ? -reach : reach);
    FaceToDestination(to);
    Step(To(to), speed);
}

// --- Steps

CustomAI::CustomAI(std::function<bool()> func, BehaviorState behaviorState, CustomAI* node,
                   std::function<void()> action)
    : may(std::move(func)), act(std::move(action)), next(node), state(behaviorState) {
    if (node) node->before = this;
}

void CustomAI::Start() {
    staticState = state;
    CoroutineHandler::Instance()->RunCoroutine(Run(this, 0));
}

// One step back at once, further ones a frame later each: two that disagree must not hold the game.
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
