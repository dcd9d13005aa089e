// Which target a companion chooses, by its class, and how it gets there.
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Mode.h"

const Combatant* Pet_ControlEvent::FindLowestScoreEnemy(const std::function<bool(const Combatant&)>& isCandidate,
                                                        const std::function<double(const Combatant&)>& scoreOf) const {
    const Combatant* best = nullptr;
    double lowest = 0;
    for (auto& foe : BattleField::OpponentsOf(side)) {
        if (foe.hp < 1 || !isCandidate(foe)) continue;
        if (double score = scoreOf(foe); !best || score < lowest) {
            best = &foe;
            lowest = score;
        }
    }
    return best;
}

const Combatant* Pet_ControlEvent::Target() const {
    if (targetEnemy)
        for (auto& foe : BattleField::OpponentsOf(side))
            if (foe.root == targetEnemy && foe.hp > 0) return &foe;
    return nullptr;
}

void Pet_ControlEvent::EnemyChecking() {
    if (kind == PetKind::SupportBuff) return HelpPlayerIfNeeded();
    if (kind == PetKind::Archer || kind == PetKind::Mage) isFindingRangeToAttack = false;
    const Combatant* target = Target();
    bool waitsForSkill = kind == PetKind::SupportDeBuff && IsSkillCoolingDown();
    if (!target && !waitsForSkill) target = FindEnemy();
    targetEnemy = target ? target->root : Ref<Node>();
}

// If the enemy nearest to the player is in view, and the skill would help him, the companion goes to him and uses it.
void Pet_ControlEvent::HelpPlayerIfNeeded() {
    constexpr bool seenOnly = false;
    bool canHelp = !IsSkillCoolingDown() && ShouldBuffPlayer();
    const Combatant* nearest = canHelp ? FindClosestEnemy(seenOnly) : nullptr;
    bool isNeeded = nearest && nearest->seen;
    targetEnemy = isNeeded ? nearest->root : Ref<Node>();
    if (!isNeeded) return;
    isBackToPosition = false;
    ChaseTarget();
}

const Combatant* Pet_ControlEvent::FindEnemy() {
    switch (kind) {
        case PetKind::Fighter:
            return ChooseEnemyInReach(
                [this](float x) { return std::abs(x - node->Position().x) < petMovementDistance; });
        case PetKind::Assassin:
            return FindEnemyForAssassin();
        case PetKind::Tanker:
            return FindEnemyForTanker();
        default:
            return FindEnemyForArcherMage();
    }
}

// --- The choice of each class

// Returns the nearest enemy, or the weakest one. Only those enemies count for whom `isNear` is true, or whom an attack
// reaches. That attack is then chosen, too.
const Combatant* Pet_ControlEvent::ChooseEnemyInReach(const std::function<bool(float x)>& isNear, bool preferWeakest) {
    const Vec3 from = node->Position();
    const Combatant* best = nullptr;
    double lowestScore = 0;
    // An enemy near the companion can always be the target; the attack is then chosen later. For those farther away,
    // this counts how many of them each attack reaches, of all that were looked at so far. Once an attack reaches one
    // of them, each that follows can be the target, too: the companion walks up to its target before it strikes.
    AttackCounts reachedFarEnemies{};
    for (auto& foe : BattleField::OpponentsOf(side)) {
        if (foe.hp < 1 || !foe.seen) continue;
        const bool isFar = !isNear(foe.at.x);
        if (isFar) CountAttacksInReach(std::abs(foe.at.x - from.x), reachedFarEnemies);
        const bool canReachAnyFarEnemy = reachedFarEnemies != AttackCounts();
        const double score = preferWeakest ? foe.hp : Distance(foe.at, from);
        const bool isBetter = !best || score < lowestScore;
        const bool isCandidate = !isFar || canReachAnyFarEnemy;
        if (!isCandidate || !isBetter) continue;
        best = &foe;
        lowestScore = score;
        if (isFar) randomAttack = ChooseAttackInReach(reachedFarEnemies);
    }
    return best;
}

// Counts which of its attacks reach an enemy at this distance.
void Pet_ControlEvent::CountAttacksInReach(float distance, AttackCounts& counts) const {
    for (int attack = 1; attack <= skillAttack; attack++) {
        if (!CanReach(distance, attack)) continue;
        counts[std::size_t(attack)]++;
        if (attack == skillAttack) SetCompanionSkillInUse(true);  // from now on `CanReach` denies it
    }
}

// The skill comes first. Of the other two, the attack that reaches more enemies is more likely.
int Pet_ControlEvent::ChooseAttackInReach(const AttackCounts& counts) {
    if (counts[skillAttack] > 0) return skillAttack;
    return Chance::RandomInt(1, counts[1] + counts[2]) <= counts[1] ? 1 : 2;
}

bool Pet_ControlEvent::CanReach(float distance, int attack) const {
    if (attacks[std::size_t(attack - 1)].shots < 1 || distance > AttackReach(attack)) return false;
    return attack != skillAttack || CanUseSkill();
}

const Combatant* Pet_ControlEvent::FindEnemyForAssassin() const {  // the weakest enemy around it
    float x = node->Position().x;
    return FindLowestScoreEnemy([&](auto& foe) { return foe.seen && std::abs(foe.at.x - x) < petMovementDistance; },
                                [](auto& foe) { return foe.hp; });
}

const Combatant* Pet_ControlEvent::FindEnemyForTanker() const {  // the enemy nearest to the player
    float x = node->Position().x;
    Vec3 guarded = leader->Position();
    const Combatant* near =
        FindLowestScoreEnemy([&](auto& foe) { return foe.seen && std::abs(foe.at.x - x) < petMovementDistance; },
                             [&](auto& foe) { return Distance(foe.at, guarded); });
    constexpr bool seenOnly = true;
    return near ? near : FindClosestEnemy(seenOnly);
}

// The nearest enemy around the player, a little farther away on the companion's own side of him.
const Combatant* Pet_ControlEvent::FindEnemyForArcherMage() const {
    bool onHisRight = IsOnPlayersRight();
    float reach = petMovementDistance, farReach = reach * 1.2f;
    float middle = leader->Position().x + (onHisRight ? -1 : 1) * petMinusMovementDistance;
    float leftEnd = middle - (onHisRight ? reach : farReach), rightEnd = middle + (onHisRight ? farReach : reach);
    return FindLowestScoreEnemy([&](auto& foe) { return foe.at.x > leftEnd && foe.at.x < rightEnd; },
                                [&](auto& foe) { return Distance(foe.at, node->Position()); });
}

const Combatant* Pet_ControlEvent::FindClosestEnemy(bool seenOnly) const {  // the enemy nearest to the player
    Vec3 at = leader->Position();
    return FindLowestScoreEnemy([&](auto& foe) { return foe.seen || !seenOnly; },
                                [&](auto& foe) { return Distance(foe.at, at); });
}

// --- Walking to the target

bool Pet_ControlEvent::IsBusy() const {
    std::string motion = pet->AnimationName();
    auto has = [&](const char* part) { return motion.find(part) != motion.npos; };
    return has("Exit") || has("Pause") || (!pet->Ended() && (has("Hit") || has("Attack")));
}

// Companions who fight at close quarters attack from exactly as far as they reach; others stand at least 4 away.
void Pet_ControlEvent::ChaseEnemy(const Combatant& target) {
    if (randomAttack == skillAttack) SetCompanionSkillInUse(true);  // the others wait with theirs
    const Vec3 enemy = PlaceToAttack(target.at);
    if (IsAtAttackDistance(enemy)) {
        constexpr bool isPlayerTarget = false;
        if (!IsBusy()) PetAttack(randomAttack, target.root, isPlayerTarget);
        return;
    }
    Run();
    const float reach = AttackReach(randomAttack);
    const bool comesFromLeft = node->Position().x < enemy.x;
    Vec3 spot = SpotAt(enemy.x + (comesFromLeft ? -reach : reach));
    if (Mode::Now().walksOnTwoAxes) spot.y = spot.z = enemy.y;
    FaceToDestination(spot.x);
    Step(spot, speed);
}

// With two axes it aims past the enemy: it stands a little nearer, because otherwise its attack would fall short.
Vec3 Pet_ControlEvent::PlaceToAttack(Vec3 enemy) const {
    if (!Mode::Now().walksOnTwoAxes) return enemy;
    const bool comesFromLeft = node->Position().x < enemy.x;
    return enemy + Vec3{comesFromLeft ? attackSpotOffset.x : -attackSpotOffset.x, attackSpotOffset.y};
}

bool Pet_ControlEvent::IsAtAttackDistance(Vec3 enemy) const {
    constexpr float tolerance = .15f, nearest = 4, heightTolerance = .5f;
    const Vec3 at = node->Position();
    const bool isLevel = !Mode::Now().walksOnTwoAxes || std::abs(at.y - enemy.y) <= heightTolerance;
    if (!isLevel) return false;
    const float reach = AttackReach(randomAttack), distance = std::abs(at.x - enemy.x);
    if (Near()) return std::abs(distance - reach) <= tolerance;
    return distance >= nearest - tolerance && distance <= reach + tolerance;
}

// A companion with a skill for the player goes to him and uses it.
void Pet_ControlEvent::ChaseTarget() {
    constexpr float tolerance = .15f;
    constexpr bool isPlayerTarget = true;
    float playerX = leader->Position().x, ownX = node->Position().x;
    float side = playerX > ownX ? -1 : 1, spotX = playerX + side * petSkillDistance;
    FaceToDestination(spotX);
    bool isNearEnough = side * (ownX - spotX) <= tolerance;
    if (isNearEnough) return PetAttack(skillAttack, leader, isPlayerTarget);
    Run();
    Step({spotX, node->Position().y, SpotAt(spotX).z}, speed);
}
