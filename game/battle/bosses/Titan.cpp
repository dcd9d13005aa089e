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
    static constexpr bool far = true, close = false;  // values for `Stay`
    void Stay(bool isFar) {
        if (isRanged != isFar) ReleaseAttackSpot();
        isRanged = isFar;
        shootingDistanceVariation = isFar ? 4 : 0;
    }
    bool chosen = false;
};
FIELDS(Titan, EnemyControlEvent_StageBoss)

constexpr float nobody = 1e9f;  // the distance to the nearest fighter if there is none

static float DistanceToNearestCompanion(float titanX) {
    float nearest = nobody;
    for (auto& companion : BattleField::Of(Combatant::Companion))
        nearest = std::min(nearest, std::abs(companion.at.x - titanX));
    return nearest;
}

struct DistanceOfPlayer {
    float alongGround = nobody;
    float compared = nobody;  // with the distance that counts as near, and with that of companions
};
// In a fight with others the square of a player's distance is compared, so he must come nearer to count as near.
static DistanceOfPlayer DistanceToNearestPlayer(Vec3 titan) {
    const bool isSolo = Here::IsSolo();
    DistanceOfPlayer nearest;
    for (auto& player : BattleField::Of(Combatant::Character)) {
        const bool counts = isSolo || player.hp >= 1;
        if (!counts) continue;
        const float distance = (player.at - titan).Length(), alongGround = std::abs(player.at.x - titan.x);
        const float compared = isSolo ? alongGround : distance * distance;
        if (compared < nearest.compared) nearest = {alongGround, compared};
    }
    return nearest;
}

// With companions on the field he strikes from afar if no fighter is near, else mostly steps close. Without companions
// he steps close if a player is near, else mostly strikes from afar.
void Titan::ChooseMeleeOrRanged() {
    constexpr float near = 5;
    const Vec3 at = root->Position();
    const float companion = DistanceToNearestCompanion(at.x);
    const DistanceOfPlayer player = DistanceToNearestPlayer(at);
    const bool withCompanions = companion < nobody;
    const float nearest = companion < player.compared ? companion : player.alongGround;
    if (withCompanions && nearest > near) return Stay(far);
    if (!withCompanions && player.compared < near) return Stay(close);
    if (chosen) return;
    chosen = true;
    const bool isRareChoice = Chance::Whole(0, 2) == 2;  // one time in three
    const bool strikesFromAfar = withCompanions ? isRareChoice : !isRareChoice;
    Stay(strikesFromAfar ? far : close);
}
