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
    int ChooseAttack() override { return isRanged ? 2 : Chance::RandomInt(0, 1); }
    void OnAttackStarted(int attack) override {
        EnemyControlEvent_StageBoss::OnAttackStarted(attack);
        hasChosen = false;
    }

private:
    void ChooseMeleeOrRanged();
    static constexpr bool far = true, close = false;  // values for `FightFrom`
    void FightFrom(bool isFar) {
        if (isRanged != isFar) ReleaseAttackSpot();
        isRanged = isFar;
        shootingDistanceVariation = isFar ? 4 : 0;
    }
    bool hasChosen = false;  // on this approach
};
FIELDS(Titan, EnemyControlEvent_StageBoss)

constexpr float nobodyThere = 1e9f;  // in place of a distance

static float DistanceToNearestCompanion(float titanX) {
    float nearest = nobodyThere;
    for (auto& companion : BattleField::Of(Combatant::Companion))
        nearest = std::min(nearest, std::abs(companion.at.x - titanX));
    return nearest;
}

struct DistanceOfPlayer {
    float alongGround = nobodyThere;
    float weighted = nobodyThere;  // decides who is nearest and, without companions, whether a player is near
};
// In a fight with others the square of a player's distance counts, so he must come nearer to count as near.
static DistanceOfPlayer DistanceToNearestPlayer(Vec3 titan) {
    const bool isSolo = Here::IsSolo();
    DistanceOfPlayer nearest;
    for (auto& player : BattleField::Of(Combatant::Character)) {
        const bool counts = isSolo || player.hp >= 1;
        if (!counts) continue;
        const float distance = (player.at - titan).Length(), alongGround = std::abs(player.at.x - titan.x);
        const float weighted = isSolo ? alongGround : distance * distance;
        if (weighted < nearest.weighted) nearest = {alongGround, weighted};
    }
    return nearest;
}

// With companions on the field he strikes from afar if no fighter is near, else mostly steps close. Without companions
// he steps close if a player is near, else mostly strikes from afar.
void Titan::ChooseMeleeOrRanged() {
    constexpr float near = 5;
    const Vec3 at = root->Position();
    const float companionDistance = DistanceToNearestCompanion(at.x);
    const DistanceOfPlayer playerDistance = DistanceToNearestPlayer(at);
    const bool withCompanions = companionDistance < nobodyThere;
    const bool isCompanionNearest = companionDistance < playerDistance.weighted;
    const float nearest = isCompanionNearest ? companionDistance : playerDistance.alongGround;
    if (withCompanions && nearest > near) return FightFrom(far);
    if (!withCompanions && playerDistance.weighted < near) return FightFrom(close);
    if (hasChosen) return;
    hasChosen = true;
    const bool usual = withCompanions ? close : far, unusual = !usual;
    const bool isUnusualTime = Chance::RandomInt(0, 2) == 2;  // one in three
    FightFrom(isUnusualTime ? unusual : usual);
}
