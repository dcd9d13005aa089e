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
            return FindEnemyInReach([this](float x) { return std::abs(x - node->Position().x) < petMovementDistance; });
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
// reaches.
const Combatant* Pet_ControlEvent::FindEnemyInReach(const std::function<bool(float x)>& isNear, bool preferWeakest) {
    Vec3 from = node->Position();
    const Combatant* best = nullptr;
    double lowest = 0;
    // How many enemies each attack reaches, of all that were looked at so far: an attack that reaches one of them may
    // also be chosen for the next.
    int reached[skillAttack + 1] = {};
    for (auto& foe : BattleField::OpponentsOf(side)) {
        if (foe.hp < 1 || !foe.seen) continue;
        double score = preferWeakest ? foe.hp : Distance(foe.at, from);
        bool inside = isNear(foe.at.x);
        if (!inside) {
            for (int attack = 1; attack <= skillAttack; attack++) {
                if (!CanReach(std::abs(foe.at.x - from.x), attack)) continue;
                reached[attack]++;
                if (attack == skillAttack) SetCompanionSkillInUse(true);  // from now on `CanReach` denies it
            }
        }
        int plainAttacks = reached[1] + reached[2];
        bool isCandidate = inside || plainAttacks > 0 || reached[skillAttack] > 0;
        if (!isCandidate || (best && score >= lowest)) continue;
        best = &foe;
        lowest = score;
        if (inside) continue;
        if (reached[skillAttack] > 0)
            randomAttack = skillAttack;
        else  // the attack that reaches more enemies is more likely
            randomAttack = Chance::Whole(1, plainAttacks) <= reached[1] ? 1 : 2;
    }
    return best;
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
    constexpr float tolerance = .15f, nearest = 4, heightTolerance = .5f;
    if (randomAttack == skillAttack) SetCompanionSkillInUse(true);
    bool onTwoAxes = Mode::Now().walksOnTwoAxes;
    Vec3 at = node->Position(), foe = target.at;
    if (onTwoAxes)
        // it stands a little nearer, because otherwise its attack would fall short
        foe = foe + Vec3{at.x < foe.x ? attackSpotOffset.x : -attackSpotOffset.x, attackSpotOffset.y};
    float reach = AttackReach(randomAttack), distance = std::abs(at.x - foe.x);
    bool isAtRightDistance = Near() ? std::abs(distance - reach) <= tolerance
                                    : distance >= nearest - tolerance && distance <= reach + tolerance;
    bool isLevel = !onTwoAxes || std::abs(at.y - foe.y) <= heightTolerance;
    if (isAtRightDistance && isLevel) {
        constexpr bool isPlayerTarget = false;
        if (!IsBusy()) PetAttack(randomAttack, target.root, isPlayerTarget);
        return;
    }
    Run();
    Vec3 spot = To(foe.x + (at.x < foe.x ? -reach : reach));
    if (onTwoAxes) spot.y = spot.z = foe.y;
    FaceToDestination(spot.x);
    Step(spot, speed);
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
    Step({spotX, node->Position().y, To(spotX).z}, speed);
}
