#include "game/battle/older/Pet_ControlEventHandler.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"

FIELDS(Pet_ControlEventHandler, Pet_ControlEvent_AI)

void Pet_ControlEventHandler::OnFixedStep() {
    if (GameInformation::monsterNeedTokill <= 0 || !CheckUpdates()) return;
    bool isFirstStep = !hasBeenPlacedAtStart;
    hasBeenPlacedAtStart = true;
    if (isFirstStep && kind != PetKind::Mage) {
        Vec3 at = node->Position();
        node->SetPosition({leader->Position().x + petDistanceToPlayer, at.y, at.z});
    }
    if (pet->timeScale == 0) return;  // another fighter's skill holds it still
    m_bMoveTogether = !player->isStanding && !player->isBattling;
    if (m_bMoveTogether) return RunAlongsidePlayer();
    if (petBehaviourEvent != PetBehaviourEvent::Clear) return;
    const Combatant* target = Target();
    if (!target) target = FindEnemy();
    targetEnemy = target ? target->root : Ref<Node>();
    if (target && m_eTatics == ETatics::ATTACK) {
        randomAttack = g_nAttackNumber;
        ChaseEnemy(*target);
    } else
        Run(m_eTatics);
    if (petBehaviourEvent != PetBehaviourEvent::Clear) g_nAttackNumber = Chance::RandomInt(1, 3);
}

float Pet_ControlEventHandler::FollowSpeed() const { return GameInformation::PlayerMovementSpeed * .4f; }

// Returns the x at which the companion stands beside its player. While the player looks right, the front pair stands 8
// and 4 ahead of him, the others 3 and 6 behind. While he looks left, the pair stands 6 and 3 ahead, the others 4 and 8
// behind.
float Pet_ControlEventHandler::PositionToDistance() const {
    int place = petPositionIndex;
    int away = IsInFrontRow()       ? (PlayerFacesRight() ? 8 : -6) / place
               : PlayerFacesRight() ? 6 - 3 * place
                                    : 4 * place - 8;
    return leader->Position().x + float(away);
}

void Pet_ControlEventHandler::Run(ETatics tactic) {
    float place = PositionToDistance();
    if (tactic == ETatics::BUFF && tempSkillCooldown <= 0) return PetAttack(3, leader, true);
    if (tactic != ETatics::INDUCE || node->Position().x == place) return Loop("Idle");
    Loop("Running");
    FaceToDestination(place);
    Step(SpotAt(place), speed);
}

// --- Choosing a target

float Pet_ControlEventHandler::GetAttackInterval() const {
    if (m_bMoveTogether || kind == PetKind::Assassin || kind == PetKind::SupportBuff) return 0;
    return kind == PetKind::Tanker ? 1 : 2;
}

bool Pet_ControlEventHandler::IsAttack() {
    if (m_fAttackIntervalCount < GetAttackInterval()) {
        m_fAttackIntervalCount += Time::fixedStepSeconds;
        m_eTatics = ETatics::IDLE;
        return false;
    }
    m_fAttackIntervalCount = 0;
    m_eTatics = ETatics::ATTACK;
    return true;
}

// An assassin takes the weakest monster in view. Others take the nearest monster on their side of the player, as soon
// as a monster on that side is in view.
const Combatant* Pet_ControlEventHandler::FindEnemy() {
    constexpr float near = 14.14f;
    if (kind == PetKind::SupportBuff) {
        m_eTatics = ETatics::BUFF;
        return nullptr;
    }
    bool weakest = kind == PetKind::Assassin, right = PlayerFacesRight() == IsInFrontRow();
    float from = leader->Position().x;
    Vec3 at = node->Position();
    auto fits = [&](const Combatant& foe) { return weakest ? foe.seen : right ? foe.at.x > from : foe.at.x < from; };
    auto worth = [&](const Combatant& foe) { return weakest ? foe.hp : Distance(foe.at, at); };
    const Combatant* best = FindLowestScoreEnemy(fits, worth);
    if (FindLowestScoreEnemy([&](const Combatant& foe) { return foe.seen && fits(foe); }, worth))
        return IsAttack() ? best : nullptr;
    if (weakest || (best && Distance(best->at, at) < near))
        m_eTatics = ETatics::INDUCE;
    else if (m_eTatics != ETatics::INDUCE)
        m_eTatics = ETatics::IDLE;
    return nullptr;
}
