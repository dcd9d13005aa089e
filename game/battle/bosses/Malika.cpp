// The queen of ants. Her skill summons ants until there are three to nine. At a tenth of her health she rises once
// more, with full health and twice as strong. The ants run up to a player or companion, and burst.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/bosses/EnemyInfo_StageBoss.h"
#include "game/battle/bosses/Summons.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/core/sound/MemoryPool_Sound.h"

class Malika : public Summoner {
public:
    bool CannotDieYet() const override { return !m_pEnemyInfo->OneSkill; }
    void OnFirstFrame() override;
    void OnFrame() override;

protected:
    float AttackReach() override { return 8; }
    Task UseSkill(Ref<Node> target, int skill) override;

private:
    // Name of the room property with the view id of the Malika that has risen, for players who join later.
    static constexpr const char* revivedBossProp = "Risen";
    Task ReviveStronger();
    void Strengthen();
};
FIELDS(Malika, Summoner)

void Malika::OnFirstFrame() {
    Summoner::OnFirstFrame();
    auto* joined = Here::IsSolo() ? nullptr : RoomClient::Game().GetRoom();
    auto* risen = joined ? FindProp(joined->props, revivedBossProp) : nullptr;
    const bool hasRisen = risen && Convert<int>(*risen) == ViewId();
    if (!hasRisen) return;
    m_pEnemyInfo->OneSkill = true;  // that is: she has risen
    Strengthen();
}

Task Malika::UseSkill(Ref<Node>, int skill) {
    SkillCooldownStart(skill);
    constexpr int attackMin = 0, attackMax = 0;  // ants do not strike, they burst
    constexpr int mostOnLeft = 4;
    const int missing = Chance::RandomInt(3, 9) - Called().Count();
    for (int i = 0; i < missing; i++) {
        const bool onRight = Here::IsSolo() && i >= mostOnLeft;
        Call(attackMin, attackMax, float(onRight ? i : -i));
    }
    co_return;
}

void Malika::OnFrame() {
    Summoner::OnFrame();
    EnemyInfo& info = *m_pEnemyInfo;
    const bool hasRisen = info.OneSkill, isStrong = info.tempEnemyHp > .1 * info.origEnemyHp;
    if (hasRisen || info.wasDead || info.origEnemyHp <= 0 || isStrong) return;
    info.OneSkill = true;
    Begin(EnemyBehaviourEvent::Skill, ReviveStronger());
}

Task Malika::ReviveStronger() {
    EnemyInfo& info = *m_pEnemyInfo;
    if (!Here::IsSolo() && Here::IsRoomMaster()) RoomClient::Game().SetRoomProps({{revivedBossProp, ViewId()}});
    Repeat("Idle");
    info.IsSkillPlay = isSkillPlay = true;
    co_await Seconds(.5f);
    info.tempEnemyHp = info.origEnemyHp;
    node->Get<EnemyInfo_StageBoss>()->RefillHealthBar();
    PlayOnce("Skill");
    MemoryPool_Sound::Instance()->NewItem("StageBossSkill1Malika");
    co_await WaitForMotionEnd("Skill", 1);
    info.IsSkillPlay = isSkillPlay = false;
    Strengthen();
    enemyBehaviourEvent = EnemyBehaviourEvent::WalkToPlayer;
}

void Malika::Strengthen() {
    EnemyInfo& info = *m_pEnemyInfo;
    for (double* strength : {&info.InitBaseEnemyAttack, &info.InitMaxEnemyAttack, &info.tempBaseEnemyAttack,
                             &info.tempMaxEnemyAttack, &info.tempEnemyDEF})
        *strength *= 2;
    info.tempCritRate *= 2;
    info.tempCritDamage *= 2;
    enemyMoveSpeed *= 2;
    enemyMoveSpeedTimescale *= 2;
    enemyAttackSpeedTimescale *= 2;
}

class Ant : public Summoned {
protected:
    float AttackReach() override { return 1; }  // it comes this close, because its burst is small
    Choice Choose() override { return {true, 0}; }
    Task UseSkill(Ref<Node>, int) override { return Leave(); }
};
FIELDS(Ant, Summoned)
