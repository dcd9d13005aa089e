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
    if (!std::exchange(hasTakenPlace, true) && kind != PetKind::Mage) {
        Vec3 at = node->Position();
        node->SetPosition({leader->Position().x + petDistanceToPlayer, at.y, at.z});
    }
    if (pet->timeScale == 0) return;  // another one's great skill holds it
    m_bMoveTogether = !player->isStanding && !player->isBattling;
    if (m_bMoveTogether) return KeepUpWithPlayer();
    if (petBehaviourEvent != PetBehaviourEvent::Clear) return;
    const Combatant* target = Target();
    if (!target) target = FindEnemy();
    targetEnemy = target ? target->root : Ref<Node>();
    if (target && m_eTatics == ETatics::ATTACK) {
        randomAttack = g_nAttackNumber;
        ChaseEnemy(*target);
    } else
        Run(m_eTatics);
    if (petBehaviourEvent != PetBehaviourEvent::Clear) g_nAttackNumber = Chance::Whole(1, 3);
}

float Pet_ControlEventHandler::FollowSpeed() const { return GameInformation::PlayerMovementSpeed * .4f; }

// Looking right, the front pair stands 8 and 4 ahead of him, the others 3 and 6 behind; looking left 6 and 3, 4 and 8.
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
    Step(To(place), speed);
}

// --- Whom it fights

float Pet_ControlEventHandler::GetAttackInterval() const {
    if (m_bMoveTogether || kind == PetKind::Assassin || kind == PetKind::SupportBuff) return 0;
    return kind == PetKind::Tanker ? 1 : 2;
}

bool Pet_ControlEventHandler::IsAttack() {
    if (m_fAttackIntervalCount < GetAttackInterval()) {
        m_fAttackIntervalCount += Time::fixedDelta;
        m_eTatics = ETatics::IDLE;
        return false;
    }
    m_fAttackIntervalCount = 0;
    m_eTatics = ETatics::ATTACK;
    return true;
}

// The weakest that is seen; all other classes take the nearest on their side of the player, as soon as one is seen
// there.
const Combatant* Pet_ControlEventHandler::FindEnemy() {
    constexpr float near = 14.14f;
    if (kind == PetKind::SupportBuff) return m_eTatics = ETatics::BUFF, nullptr;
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
