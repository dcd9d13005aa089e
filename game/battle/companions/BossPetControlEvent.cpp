#include "game/battle/companions/BossPetControlEvent.h"

#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"

FIELDS(BossPetControlEvent, Pet_ControlEvent)

void BossPetControlEvent::PetTakeDamage(Ref<EnemyControlEvent> enemy, double, const std::string& enemyName,
                                        const std::string& enemyAnimation) {
    constexpr double damageOfEachHit = 1;
    Pet_ControlEvent::PetTakeDamage(enemy, damageOfEachHit, enemyName, enemyAnimation);
}

bool BossPetControlEvent::IsNearPlayer(const Combatant& foe) const {
    constexpr float farthest = 4;  // greatest distance between its player and a target
    return std::abs(foe.at.x - leader->Position().x) <= farthest;
}

const Combatant* BossPetControlEvent::Target() const {
    const Combatant* target = Pet_ControlEvent::Target();
    return target && IsNearPlayer(*target) ? target : nullptr;
}

const Combatant* BossPetControlEvent::FindEnemy() {
    return FindLowestScoreEnemy([this](const Combatant& foe) { return IsNearPlayer(foe); },
                                [at = node->Position()](const Combatant& foe) { return Distance(foe.at, at); });
}

Ref<Node> BossPetControlEvent::CharacterThatCanTarget() {
    constexpr float tolerance = .25f, heightTolerance = .5f;
    Vec3 at = node->Position();
    float reach = std::max({AttackReach(1), AttackReach(2), AttackReach(skillAttack)}) + tolerance;
    targetEnemy = {};
    for (auto& foe : BattleField::OpponentsOf(side))
        if (foe.hp > 0 && std::abs(foe.at.x - at.x) < reach && std::abs(foe.at.y - at.y) <= heightTolerance)
            targetEnemy = foe.root;
    return targetEnemy;
}

// It uses its skill as often as its attacks, so the skill does less damage than elsewhere. Only healing skills have a
// cooldown, because otherwise no player would ever die.
int BossPetControlEvent::ChooseAttackNumber() const { return Chance::RandomInt(1, skillAttack); }
double BossPetControlEvent::SkillBlow() const {
    return petSkillDamageMultiplier > 0 ? 1 + petSkillDamageMultiplier : 0;
}

// Without a target it stays behind its player.
void BossPetControlEvent::ReturnNearPlayer() {
    isBackToPosition = false;
    RestOrWander();
}
void BossPetControlEvent::Wander() {
    constexpr float nearest = 1, farthest = 3, tolerance = .1f;
    if (!isRandomFlee) {
        isRandomFlee = true;
        float behindPlayer = PlayerFacesRight() ? -1 : 1;
        wanderTarget = SpotAt(leader->Position().x + behindPlayer * Random(nearest, farthest));
    }
    FaceToDestination(wanderTarget.x);
    Step(wanderTarget, speed);
    if (Distance(node->Position(), wanderTarget) <= tolerance) StartResting();
}

void BossPetControlEvent::Begin(PetBehaviourEvent behaviour, const std::string& motion) {
    Pet_ControlEvent::Begin(behaviour, motion);
    if (behaviour == PetBehaviourEvent::Dying) Here::SendCall(*this, "PetCompleteAnim", {motion, ViewId()});
}
