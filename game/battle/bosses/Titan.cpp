// Strikes from afar, or steps close: he makes up his mind once on each approach. Where shooting monsters must come near
// he always does the latter, as his far blow goes over everybody's head there.
#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"

class Titan : public EnemyControlEvent_StageBoss {
public:
    void OnFixedStep() override {
        bool chooses =
            enemyBehaviourEvent == EnemyBehaviourEvent::WalkToPlayer && Mode::Now().rangedMonsterDistance <= 0;
        if (chooses && Here::IsRoomMaster()) ChooseRange();
        EnemyControlEvent_StageBoss::OnFixedStep();
    }

protected:
    float AttackReach() override { return isRanged ? 12 : 4; }
    int ChooseAttack() override { return isRanged ? 2 : Chance::Whole(0, 1); }
    void OnAttackStarted(int attack) override {
        EnemyControlEvent_StageBoss::OnAttackStarted(attack);
        chosen = false;
    }

private:
    void ChooseRange();
    void Stay(bool far) {
        if (isRanged != far) ReleaseAttackSpot();
        isRanged = far, distanceSpread = far ? 4 : 0;
    }
    bool chosen = false;
};
FIELDS(Titan, EnemyControlEvent_StageBoss)

// With a companion about he likes it close; with none he stays away, unless somebody is near already.
void Titan::ChooseRange() {
    constexpr float limit = 5, nobody = 1e9f;
    Vec3 own = root->Position();
    float companion = nobody, player = nobody, aside = nobody;  // aside: of that player, along the ground
    for (auto& one : BattleField::Of(Combatant::Companion)) companion = std::min(companion, std::abs(one.at.x - own.x));
    for (auto& one : BattleField::Of(Combatant::Character)) {
        float way = (one.at - own).Length(), measure = Here::IsSolo() ? std::abs(one.at.x - own.x) : way * way;
        if ((Here::IsSolo() || one.hp >= 1) && measure < player) player = measure, aside = std::abs(one.at.x - own.x);
    }
    bool withCompanion = companion < nobody;
    float nearest = player > companion ? companion : aside;
    if (withCompanion ? nearest > limit : player < limit) return Stay(withCompanion);
    if (!std::exchange(chosen, true)) Stay((Chance::Whole(0, 2) == 2) == withCompanion);
}
