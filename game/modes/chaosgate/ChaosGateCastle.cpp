// The castle that the player defends. Every blow takes the same health from it.
#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/battle/hits/EnemyDamage.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/text/Localization.h"
#include "game/modes/chaosgate/ChaosGate.h"
#include "game/ui/TopNotification.h"

FIELDS(ChaosGateCastle, Component, CASTLE_MAX_HP, CASTLE_DAMAGE)

static const bool stands = [] {
    BattleField::addCombatants[Combatant::Castle] = [](std::vector<Combatant>& all) {
        auto castle = ChaosGateCastle::Instance();
        if (!castle || castle->m_nHP < 1) return;
        Ref<Node> node = castle->node;
        all.push_back({.kind = Combatant::Castle,
                       .root = node,
                       .body = node,
                       .at = node->Position(),
                       .hp = double(castle->m_nHP),
                       .seen = true});
    };
    return true;
}();

void ChaosGateCastle::OnCreated() {
    instance = this;
    m_nHP = CASTLE_MAX_HP;
    UpdateCastleAni();
}
void ChaosGateCastle::OnDestroyed() {
    if (instance == this) instance = {};
}

void ChaosGateCastle::OnTriggerEnter(Shape& other) {
    if (m_nHP < 1 || !other.node->Get<EnemyDamage>()) return;
    const int percentBefore = GetCastleHpRate(m_nHP);
    m_nHP -= CASTLE_DAMAGE;
    UpdateCastleAni();
    for (int warnedPercent : {60, 20})  // the player may be too far away to see the castle
        if (percentBefore > warnedPercent && GetCastleHpRate(m_nHP) <= warnedPercent)
            TopNotificationManager::ShowText(
                Format(Localization::Localize("The castle is down to {0}%!"), warnedPercent));
    constexpr bool isWon = false;
    if (m_nHP < 1 && GeneratorParent::forestGenerator) GeneratorParent::forestGenerator->End(isWon);
}

// It crumbles in five steps, from the picture "castle5" to the ruin "castle0".
void ChaosGateCastle::UpdateCastleAni() {
    constexpr int percentPerStep = 20;
    int stepsLeft = (GetCastleHpRate(m_nHP) + percentPerStep - 1) / percentPerStep;  // rounded up
    node->Child(0)->Get<SpriteRenderer>()->sprite = Sprites::Find("castle" + std::to_string(stepsLeft));
}
