#include "game/battle/companions/BossPetControlEvent.h"

#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"

FIELDS(BossPetControlEvent, Pet_ControlEvent)

void BossPetControlEvent::PetTakeDamage(Ref<EnemyControlEvent> enemy, double, const std::string& enemyName,
                                        const std::string& enemyAnimation) {
    Pet_ControlEvent::PetTakeDamage(enemy, 1, enemyName, enemyAnimation);
}

bool BossPetControlEvent::IsNear(const Stander& foe) const {
    constexpr float farthest = 4;  // from its player
    return std::abs(foe.at.x - leader->Position().x) <= farthest;
}

const Stander* BossPetControlEvent::Target() const {
    const Stander* target = Pet_ControlEvent::Target();
    return target && IsNear(*target) ? target : nullptr;
}

const Stander* BossPetControlEvent::FindEnemy() {
    return Least([this](const Stander& foe) { return IsNear(foe); },
                 [at = node->Position()](const Stander& foe) { return Distance(foe.at, at); });
}

Ref<Node> BossPetControlEvent::CharacterThatCanTarget() {
    constexpr float off = .25f, level = .5f;
    Vec3 at = node->Position();
    float reach = std::max({Reach(1), Reach(2), Reach(3)}) + off;
    targetEnemy = {};
    for (auto& foe : BattleField::Against(side))
        if (foe.hp > 0 && std::abs(foe.at.x - at.x) < reach && std::abs(foe.at.y - at.y) <= level)
            targetEnemy = foe.root;
    return targetEnemy;
}

// Its skill comes as often as its blows, so it is worth less than elsewhere. It rests only if it heals, or nobody would
// ever fall.
int BossPetControlEvent::ChooseAttackNumber() const { return Chance::Whole(1, 3); }
double BossPetControlEvent::SkillBlow() const {
    return petSkillDamageMultiplier > 0 ? 1 + petSkillDamageMultiplier : 0;
}

// With nobody to strike it is behind its player.
void BossPetControlEvent::ReturnLoosely() {
    isBackToPosition = false;
    StandBy();
}
void BossPetControlEvent::Wander() {
    constexpr float nearest = 1, farthest = 3, there = .1f;
    if (!std::exchange(isRandomFlee, true))
        stroll = To(leader->Position().x + (PlayerFaces() ? -1 : 1) * Random(nearest, farthest));
    FaceToDestination(stroll.x);
    Step(stroll, speed);
    if (Distance(node->Position(), stroll) <= there) Rest();
}

void BossPetControlEvent::Begin(PetBehaviourEvent behaviour, const std::string& motion) {
    Pet_ControlEvent::Begin(behaviour, motion);
    if (behaviour == PetBehaviourEvent::Dying) Here::Tell(*this, "PetCompleteAnim", {motion, ViewId()});
}
