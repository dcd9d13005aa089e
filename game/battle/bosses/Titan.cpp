// Titan strikes from afar or steps close: he decides once on each approach. In modes where shooting monsters must come
// near, he always steps close, because his far attack would miss there.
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
        if (chooses && Here::IsRoomMaster()) ChooseMeleeOrRanged();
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
    void ChooseMeleeOrRanged();
    void Stay(bool far) {
        if (isRanged != far) ReleaseAttackSpot();
        isRanged = far;
        shootingDistanceVariation = far ? 4 : 0;
    }
    bool chosen = false;
};
FIELDS(Titan, EnemyControlEvent_StageBoss)

// With companions on the field he strikes from afar if no fighter is near, else mostly steps close. Without companions
// he steps close if a player is near, else mostly strikes from afar.
void Titan::ChooseMeleeOrRanged() {
    constexpr float limit = 5, nobody = 1e9f;
    const Vec3 own = root->Position();
    const bool isSolo = Here::IsSolo();
    float companionDistance = nobody;
    for (auto& one : BattleField::Of(Combatant::Companion))
        companionDistance = std::min(companionDistance, std::abs(one.at.x - own.x));
    // In a fight with others the square of a player's distance is compared, so he must come nearer to count as near.
    float playerDistance = nobody, comparedDistance = nobody;
    for (auto& one : BattleField::Of(Combatant::Character)) {
        if (!isSolo && one.hp < 1) continue;
        const float distance = (one.at - own).Length(), alongGround = std::abs(one.at.x - own.x);
        const float compared = isSolo ? alongGround : distance * distance;
        if (compared >= comparedDistance) continue;
        comparedDistance = compared;
        playerDistance = alongGround;
    }

    constexpr bool far = true, near = false;
    const bool withCompanions = companionDistance < nobody;
    if (withCompanions) {
        const bool isCompanionNearer = companionDistance < comparedDistance;
        const float nearest = isCompanionNearer ? companionDistance : playerDistance;
        if (nearest > limit) return Stay(far);
    } else if (comparedDistance < limit) {
        return Stay(near);
    }
    if (chosen) return;
    chosen = true;
    const bool isRareChoice = Chance::Whole(0, 2) == 2;  // one time in three
    const bool strikesFromAfar = withCompanions ? isRareChoice : !isRareChoice;
    Stay(strikesFromAfar);
}
