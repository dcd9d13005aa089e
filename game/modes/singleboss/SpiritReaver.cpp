// Spirit Reaver fades in slowly. He chooses his blows at random, the third one at least every 12 seconds. Below 60% of
// his health he strikes faster. Below 20% he also uses his skill: at once, now and then, and whenever he has not
// attacked for 7 seconds. It stuns every player.
#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/spawn/EnemyInfo.h"

class SpiritReaver : public EnemyControlEvent_StageBoss {
public:
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFixedStep() override;
    void Struck(const Strike& strike) override;
    void InstantiateBullet(const std::string& attackAnim, int count, Ref<Node> targetObj) override;

protected:
    Choice Choose() override;
    float AttackReach() override;
    bool IsBusy() override { return isAppearing || EnemyControlEvent_StageBoss::IsBusy(); }
    Task UseSkill(Ref<Node> target, int skill) override;

private:
    enum DueBlow { None, Third, Skill };
    DueBlow DueAttack() const;  // the blow for which he has waited long enough
    float HealthShare() const { return float(m_pEnemyInfo->tempEnemyHp / std::max(m_pEnemyInfo->origEnemyHp, 1.)); }
    bool IsEnraged() const { return HealthShare() < .2f; }
    Task Appear();
    Task ShootAtAllPlayers();
    Task Tremble();
    void Sway(float x);
    double lastThirdAttackTime = 0, lastSkillTime = 0;
    bool isAppearing = true, hasSpedUp = false, hasUsedSkill = false;
    TaskHandle trembleTask;
};
FIELDS(SpiritReaver, EnemyControlEvent_StageBoss)

constexpr float usualBand = .6f, anywhere = 1000;

void SpiritReaver::OnCreated() {
    EnemyControlEvent_StageBoss::OnCreated();
    skillCooldown = 1;  // `Choose` decides when the skill comes
}

void SpiritReaver::OnFirstFrame() {
    EnemyControlEvent_StageBoss::OnFirstFrame();
    StartTask(Appear());
}

Task SpiritReaver::Appear() {
    constexpr float seconds = 3;
    enemy->timeScale = 0;
    for (float gone = 0; gone < seconds; gone += Time::delta) {
        enemy->color.a = gone / seconds;
        co_await NextFrame();
    }
    enemy->color.a = 1;
    enemy->timeScale = 1;
    lastThirdAttackTime = lastSkillTime = Time::now;
    isAppearing = false;
}

void SpiritReaver::OnFixedStep() {
    constexpr float fasterBelow = .6f;  // share of his health
    if (!hasSpedUp && m_pEnemyInfo->tempEnemyHp > 0 && HealthShare() <= fasterBelow) {
        hasSpedUp = true;
        enemyAttackSpeedTimescale *= 1.3f;
    }
    heightTolerance = DueAttack() != None ? anywhere : usualBand;
    if (enemyBehaviourEvent == EnemyBehaviourEvent::Attack || enemyBehaviourEvent == EnemyBehaviourEvent::Skill)
        lastSkillTime = Time::now;  // so the pause is measured from the end of his last attack
    EnemyControlEvent_StageBoss::OnFixedStep();
}

// --- Choosing the next attack

SpiritReaver::DueBlow SpiritReaver::DueAttack() const {
    constexpr double betweenThirds = 12, betweenSkills = 7;
    if (IsEnraged() && (!hasUsedSkill || Time::now - lastSkillTime > betweenSkills)) return Skill;
    return Time::now - lastThirdAttackTime > betweenThirds ? Third : None;
}
float SpiritReaver::AttackReach() {
    return DueAttack() != None ? anywhere : EnemyControlEvent_StageBoss::AttackReach();
}

EnemyControlEvent::Choice SpiritReaver::Choose() {
    constexpr Choice first{.skill = false, .number = 0};
    constexpr Choice second{.skill = false, .number = 1};
    constexpr Choice third{.skill = false, .number = 2};
    constexpr Choice skill{.skill = true, .number = 0};
    const float drawn = Random(0.f, 1.f);
    const float secondBelow = IsEnraged() ? .65f : .8f, thirdBelow = IsEnraged() ? .75f : 1;
    DueBlow strongBlow = DueAttack();
    if (strongBlow == None) {
        if (drawn < .5f) return first;
        if (drawn < secondBelow) return second;
        strongBlow = drawn < thirdBelow ? Third : Skill;
    }
    if (strongBlow == Skill) return skill;
    lastThirdAttackTime = Time::now;
    return third;
}

// --- The skill: a shot at each player, which stuns him

Task SpiritReaver::UseSkill(Ref<Node> target, int skill) {
    hasUsedSkill = true;
    StartTask(ShootAtAllPlayers());
    return EnemyControlEvent_StageBoss::UseSkill(target, skill);
}

Task SpiritReaver::ShootAtAllPlayers() {
    co_await Seconds(.5f);
    for (auto& player : BattleField::Of(Combatant::Character))
        if (player.hp >= 1) {
            targetObj = player.root;  // `Shoot` aims there
            Shoot("Skill", 0);
        }
}

static Task StunPlayer(Ref<PlayerController> who) {
    constexpr float seconds = 3.65f;
    struct StunGuard {  // ends the stun whenever this task ends
        Ref<PlayerController> who;
        PlayerAction action;  // the character does nothing else meanwhile
        explicit StunGuard(Ref<PlayerController> stunned) : who(stunned) { SetStunned(true); }
        ~StunGuard() { SetStunned(false); }
        void SetStunned(bool on) {
            auto body = who ? who->node->Get<PlayerControlEvent>() : Ref<PlayerControlEvent>();
            if (body) {
                who->isDown = on;
                body->ActiveStunObj(on);
            }
        }
    } guard{who};
    if (who->controllerScreen) who->controllerScreen->ResetActions();
    who->SkeletonChange("[Battle] Idle1", PlayerController::looped);
    co_await Seconds(seconds);
}

void SpiritReaver::InstantiateBullet(const std::string& attackAnim, int count, Ref<Node> target) {
    EnemyControlEvent_StageBoss::InstantiateBullet(attackAnim, count, target);
    auto own = PlayerController::playerController();
    if (attackAnim == "Skill" && own && own->parent == target) StartTask(StunPlayer(own));
}

// --- Being hit: he trembles, but stays where he is

void SpiritReaver::Struck(const Strike&) {
    trembleTask.Stop();
    trembleTask = StartTask(Tremble());
}

// Moves only his picture. If his body moved along, it could leave a blow and come back into it, and be hit twice.
void SpiritReaver::Sway(float x) {
    node->SetLocalPosition({x, 0, 0});
    node->Get<Shape>()->centre.x = -x / node->LocalScale().x;
}

Task SpiritReaver::Tremble() {
    constexpr float distance = .15f, secondsPerSway = .04f;
    constexpr int sways = 7;
    for (int i = 0; i < sways; i++) {
        const bool isToTheLeft = i % 2;
        Sway(isToTheLeft ? -distance : distance);
        co_await Seconds(secondsPerSway);
    }
    Sway(0);
}
