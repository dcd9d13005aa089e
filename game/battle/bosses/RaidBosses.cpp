// What single bosses of the raids do differently: only a few lines each, so they share a file.
#include "engine/world/Shape.h"
#include "game/battle/bosses/EnemyControlEvent_BossRaid.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/battle/hits/EnemyGravityPoint.h"
#include "game/battle/shots/EnemyBullet.h"

static const List<float> afterHalfASecond{.5f};

// Its first skill is a breath: the shot is named "Roar", not after the skill's motion.
class Dragon : public EnemyControlEvent_BossRaid {
protected:
    Task UseSkill(Ref<Node> target, int skill) override {
        if (skill == 0) SetAttack("Roar", 1, afterHalfASecond);
        return EnemyControlEvent_BossRaid::UseSkill(target, skill);
    }
};
FIELDS(Dragon, EnemyControlEvent_BossRaid)

class Valkyrie : public EnemyControlEvent_BossRaid {
protected:
    Task UseSkill(Ref<Node> target, int skill) override {
        const bool shoots = skill == 2;
        if (shoots) SetAttack(SkillMotion(skill), 1, afterHalfASecond);
        return EnemyControlEvent_BossRaid::UseSkill(target, skill);
    }
};
FIELDS(Valkyrie, EnemyControlEvent_BossRaid)

// The shot of his first skill pulls players towards it and hurts little. Then it bursts, and hits everybody inside once
// more.
class Lich : public EnemyControlEvent_BossRaid {
public:
    void InstantiateBullet(const std::string& attackAnim, int count, Ref<Node> targetObj) override {
        EnemyControlEvent_BossRaid::InstantiateBullet(attackAnim, count, targetObj);
        if (attackAnim != "Skill") return;
        for (auto& shot : SkillShots()) {
            shot->baseOnDurationValue = falls + draws + bursts;
            shot->CompleteAnimation();  // ends it after this time
        }
        burstTask.Stop();
        burstTask = StartTask(PullAndBurst());
    }

protected:
    Task UseSkill(Ref<Node> target, int skill) override {
        const bool shoots = skill < 2;
        if (shoots) SetAttack(SkillMotion(skill), 1, afterHalfASecond);
        return EnemyControlEvent_BossRaid::UseSkill(target, skill);
    }

private:
    static constexpr float falls = .5f, draws = 1.2f, bursts = .3f;  // seconds

    List<Ref<EnemyBullet>> SkillShots() const {
        List<Ref<EnemyBullet>> own;
        for (auto& shot : Node::FindComponents<EnemyBullet>())
            if (shot->enemy == node && shot->IsAttack("Skill")) own.Add(shot);
        return own;
    }
    void Draw(bool on) const {
        for (auto& shot : SkillShots())
            if (auto point = shot->node->GetInChildren<EnemyGravityPoint>())
                point->SetPointActive(shot->node->Position(), on);
    }
    Task PullAndBurst() {
        lastShotHasBurst = false;
        co_await Seconds(falls);
        Draw(true);
        co_await Seconds(draws);
        Draw(false);
        lastShotHasBurst = true;
        for (auto& shot : SkillShots()) HitEffectsTimer::Show("Curse burstHit", "Skill", shot->node->DrawnPosition());
        for (bool on : {false, true}) {  // a shape that is switched on again touches everybody inside once more
            for (auto& shot : SkillShots()) shot->node->Get<Shape>()->SetEnabled(on);
            co_await Seconds(.05f);
        }
    }
    TaskHandle burstTask;
};
FIELDS(Lich, EnemyControlEvent_BossRaid)
