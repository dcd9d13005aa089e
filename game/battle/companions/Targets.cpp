// Which target a companion chooses, by its class, and how it gets there.
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Mode.h"

const Combatant* Pet_ControlEvent::FindLowestScoreEnemy(const std::function<bool(const Combatant&)>& isCandidate,
                                                        const std::function<double(const Combatant&)>& worth) const {
    const Combatant* best = nullptr;
    double least = 0;
    for (auto& foe : BattleField::OpponentsOf(side)) {
        if (foe.hp < 1 || !isCandidate(foe)) continue;
        if (double value = worth(foe); !best || value < least) {
            best = &foe;
            least = value;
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
    const Combatant* target = Target();
    if (kind == PetKind::Archer || kind == PetKind::Mage) isFindingRangeToAttack = false;
    if (kind == PetKind::SupportBuff) {
        target = !IsSkillCoolingDown() && ShouldBuffPlayer() ? FindClosestEnemy(false) : nullptr;
        if (target && !target->seen) target = nullptr;
    } else if (!target && (kind != PetKind::SupportDeBuff || !IsSkillCoolingDown())) {
        target = FindEnemy();
    }
    targetEnemy = target ? target->root : Ref<Node>();
    if (kind != PetKind::SupportBuff || !target) return;
    isBackToPosition = false;
    ChaseTarget();
}

const Combatant* Pet_ControlEvent::FindEnemy() {
    if (kind == PetKind::Fighter)
        return FindEnemyInReach([this](float x) { return std::abs(x - node->Position().x) < petMovementDistance; });
    if (kind == PetKind::Assassin) return FindEnemyForAssassin();
    return kind == PetKind::Tanker ? FindEnemyForTanker() : FindEnemyForArcherMage();
}

// --- The choice of each class

// Returns the nearest enemy, or the weakest one. Only those enemies count for whom `isNear` is true, or whom an attack
// reaches.
const Combatant* Pet_ControlEvent::FindEnemyInReach(const std::function<bool(float x)>& isNear, bool preferWeakest) {
    Vec3 from = node->Position();
    const Combatant* best = nullptr;
    double least = 0;
    int reaching[4] = {};  // how many enemies each attack reaches
    for (auto& foe : BattleField::OpponentsOf(side)) {
        if (foe.hp < 1 || !foe.seen) continue;
        double worth = preferWeakest ? foe.hp : Distance(foe.at, from);
        bool inside = isNear(foe.at.x);
        for (int attack = 1; !inside && attack <= 3; attack++) {
            if (attacks[std::size_t(attack - 1)].shots < 1 || std::abs(foe.at.x - from.x) > AttackReach(attack))
                continue;
            if (attack == 3 && !CanUseSkill()) continue;
            reaching[attack]++;
            if (attack == 3) SetCompanionSkillInUse(true);
        }
        int plain = reaching[1] + reaching[2];
        if ((best && worth >= least) || (!inside && !plain && !reaching[3])) continue;
        best = &foe;
        least = worth;
        if (inside) continue;
        if (reaching[3])
            randomAttack = 3;
        else
            randomAttack = Chance::Whole(1, plain) <= reaching[1] ? 1 : 2;
    }
    return best;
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
    return near ? near : FindClosestEnemy(true);
}

const Combatant* Pet_ControlEvent::FindEnemyForArcherMage() const {  // the nearest enemy on its side of the player
    bool right = PlayerFacesRight() == IsInFrontRow();
    float reach = petMovementDistance, middle = leader->Position().x + (right ? -1 : 1) * petMinusMovementDistance;
    float low = middle - reach * (right ? 1 : 1.2f), high = middle + reach * (right ? 1.2f : 1);
    return FindLowestScoreEnemy([&](auto& foe) { return foe.at.x > low && foe.at.x < high; },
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
    constexpr float off = .15f, nearest = 4, level = .5f;
    if (randomAttack == 3) SetCompanionSkillInUse(true);
    bool upAndDown = Mode::Now().walksOnTwoAxes;
    Vec3 at = node->Position(), foe = target.at;
    if (upAndDown)
        // it stands a little nearer, because otherwise its attack would fall short
        foe = foe + Vec3{at.x < foe.x ? attackSpotOffset.x : -attackSpotOffset.x, attackSpotOffset.y};
    float reach = AttackReach(randomAttack), way = std::abs(at.x - foe.x);
    bool there = Near() ? std::abs(way - reach) <= off : way >= nearest - off && way <= reach + off;
    if (there && (!upAndDown || std::abs(at.y - foe.y) <= level)) {
        if (!IsBusy()) PetAttack(randomAttack, target.root, false);
        return;
    }
    Run();
    Vec3 to = To(foe.x + (at.x < foe.x ? -reach : reach));
    if (upAndDown) to.y = to.z = foe.y;
    FaceToDestination(to.x);
    Step(to, speed);
}

// A companion with a skill for the player goes to him and uses it.
void Pet_ControlEvent::ChaseTarget() {
    constexpr float off = .15f;
    float x = leader->Position().x, at = node->Position().x;
    float side = x > at ? -1 : 1, to = x + side * petSkillDistance;
    FaceToDestination(to);
    if (side * (at - to) <= off) return PetAttack(3, leader, true);
    Run();
    Step({to, node->Position().y, To(to).z}, speed);
}
