#include "game/battle/hits/EnemyDamage.h"

#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"

FIELDS(EnemyDamage, Component, enemy)
FIELDS(EnemyDamageStaying, EnemyDamage)

void EnemyDamage::OnFirstFrame() {
    if (!enemy) enemy = node->GetInParents<EnemyControlEvent>();
}

static void ApplyHit(Ref<EnemyControlEvent> enemy, Blow::Box box, Shape& other) {
    if (!enemy || enemy->Dead() || enemy->isFreezeFragment) return;
    if (auto player = other.node->Get<PlayerControlEvent>()) Hits::MonsterHitsPlayer({box, enemy, ""}, *player);
    if (auto companion = other.node->Get<Pet_ControlEvent>()) Hits::MonsterHitsCompanion({box, enemy, ""}, *companion);
}

void EnemyDamage::OnTriggerEnter(Shape& other) { ApplyHit(enemy, Blow::Melee, other); }

void EnemyDamageStaying::OnTriggerStay(Shape& other) {
    constexpr int stepsBetweenHits = 60;
    int& steps = inside[&other];
    steps++;
    if (steps % stepsBetweenHits == 0) ApplyHit(enemy, Blow::Staying, other);
}
void EnemyDamageStaying::OnTriggerExit(Shape& other) { inside.erase(&other); }
