// The snow lady drains health with her hits, and gets it back after each attack or skill.
#include "engine/world/Shape.h"
#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"

class SnowLady : public EnemyControlEvent_StageBoss {
public:
    void OnFixedStep() override {
        EnemyControlEvent_StageBoss::OnFixedStep();
        bool acts = enemyBehaviourEvent != EnemyBehaviourEvent::WalkToPlayer;
        bool hasEnded = wasActing && !acts;
        wasActing = acts;
        if (hasEnded && Here::IsRoomMaster()) HealByDrainedHealth();
    }

private:
    void HealByDrainedHealth() {
        EnemyInfo& info = *m_pEnemyInfo;
        if (info.wasDead || info.DrainDamage <= 0) return;
        info.tempEnemyHp = std::min(info.tempEnemyHp + info.DrainDamage, info.origEnemyHp);
    }
    bool wasActing = false;
};
FIELDS(SnowLady, EnemyControlEvent_StageBoss)

class SnowLadyDamage : public Component {  // on the box that strikes during her skill
public:
    Ref<EnemyControlEvent> enemy;

    void OnFirstFrame() override {
        if (!enemy) enemy = node->GetInParents<EnemyControlEvent>();
    }
    void OnTriggerEnter(Shape& other) override {
        if (!enemy || enemy->Dead()) return;
        Blow blow{Blow::Snow, enemy, ""};
        if (auto player = other.node->Get<PlayerControlEvent>())
            Hits::MonsterHitsPlayer(blow, *player);
        else if (other.node->Tag().starts_with("Pet") && other.node->Tag() != "PetDamage")
            if (auto companion = other.node->GetInParents<Pet_ControlEvent>())
                Hits::MonsterHitsCompanion(blow, *companion);
    }
};
FIELDS(SnowLadyDamage, Component, enemy)
