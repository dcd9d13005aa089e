// A boss of a stage: a monster with up to five skills, shots of its own, and a bar in five parts. Most differ from each
// other in `bosses.ui` alone; what a boss does that no other does is a subclass in a file of its own.
#pragma once
#include "game/battle/monsters/EnemyControlEvent.h"

struct BossShot {        // how the shots of one attack differ from plain ones
    std::string attack;  // part of its name
    Vec2 at;             // ahead of the body, and above its feet
    float step = 0;      // each further one starts so much farther ahead
    std::string hand;    // both counted from there instead: "ChargingPos", "SkillChargingPos"
    Vec2 scale{1, 1};
    float speed = .2f, radius = .5f, height = 1;
    bool endures = false, loops = false;  // plays to its end; again and again
};

class EnemyControlEvent_StageBoss : public EnemyControlEvent {
public:
    // --- What a template sets
    List<BossShot> shots;
    float shotReach = 0;        // of its shots, where it is not its own
    bool shootsSkills = false;  // its skills shoot, too
    int attacks = 2;            // the third one is drawn as often as the others
    float skillReach = 0;       // it uses skills from so far away, where that is not as near as it strikes
    float skillSpeed = 1;       // of the skills' motions
    float charge = 0;           // its second skill is a charge that ends so far from whom it is for
    bool alone = false;         // nothing else of it goes on during the charge
    int known = 0;              // so many skills it has, where no table tells

    void InstantiateBullet(const std::string& attackAnim, int count, Ref<Node> targetObj) override;
    void EnemyHitAnim(std::string_view, std::string_view, float, std::string_view, int, int,
                      std::string_view) override {}  // it never flinches
    void EnemyDyingAnim() override;
    void OnFirstFrame() override;
    void OnEnabled() override;
    bool IsUntouchable() const override { return isSkillPlay; }
    virtual bool CannotDieYet() const { return false; }  // no blow is its last one yet

protected:
    Choice Choose() override;
    float AttackReach() override;
    void OnAttackStarted(int attack) override;
    Task UseSkill(Ref<Node> target, int skill) override;
    std::string SoundName(std::string_view what) const override;
    bool IsBusy() override { return isSkillPlay; }
    virtual int ChooseAttack();
    virtual std::string SkillMotion(int skill) const { return skill ? "Skill" + std::to_string(skill + 1) : "Skill"; }

    int SkillCount() const;   // how many skills it has
    virtual int NextSkill();  // that is ready; -1: none, so a plain blow
    bool HasSkillReady() const;
    Task Charge(Vec3 to);

    bool isSkillPlay = false;  // it neither walks nor thinks

private:
    bool ReturnsInLaterArea() const;
    int turn = 0;  // of the occupied territory's lord, whose skills come in order
};
