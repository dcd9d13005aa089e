// A boss of a stage: a monster with up to five skills, shots of its own, and a health bar in five parts. Most bosses
// differ only in `bosses.ui`; what a single boss does is a subclass in a file of its own.
#pragma once
#include "game/battle/monsters/EnemyControlEvent.h"

struct BossShot {        // how the shots of one attack differ from plain ones
    std::string attack;  // these values are for attacks whose name contains this
    Vec2 at;             // where the shot starts: ahead of the body, and above its feet
    float step = 0;      // each further shot of the attack starts so much farther ahead
    std::string hand;    // if set, `at` starts from this hand, not from the body: "ChargingPos" or "SkillChargingPos"
    Vec2 scale{1, 1};
    float speed = .2f, radius = .5f, height = 1;
    // `endures`: a hit does not end the shot. `loops`: the shot's animation repeats.
    bool endures = false, loops = false;
};

class EnemyControlEvent_StageBoss : public EnemyControlEvent {
public:
    // --- Set by the boss's template in bosses.ui
    List<BossShot> shots;
    float shotReach = 0;        // how far its shots fly; 0: 1.2 times `rangeDistance1`
    bool shootsSkills = false;  // its skills shoot, too
    int attacks = 2;            // how many ordinary attacks it has; it picks one of them at random
    float skillReach = 0;       // the distance from which it uses skills; 0: the same as for its attacks
    float skillSpeed = 1;       // the speed of the skills' motions
    float charge = 0;           // its second skill is a charge that ends so far from the target; 0: no charge
    bool alone = false;         // nothing can hit it during the charge, and a freeze or stun ends the charge
    int known = 0;              // how many skills it has, if the server's table does not list it

    void InstantiateBullet(const std::string& attackAnim, int count, Ref<Node> targetObj) override;
    void EnemyHitAnim(std::string_view, std::string_view, float, std::string_view, int, int,
                      std::string_view) override {}  // a boss never flinches
    void EnemyDyingAnim() override;
    void OnFirstFrame() override;
    void OnEnabled() override;
    bool IsInvulnerable() const override { return isSkillPlay; }
    virtual bool CannotDieYet() const { return false; }  // if true, a deadly hit leaves it one point of health

protected:
    Choice Choose() override;
    float AttackReach() override;
    void OnAttackStarted(int attack) override;
    Task UseSkill(Ref<Node> target, int skill) override;
    std::string SoundName(std::string_view what) const override;
    bool IsBusy() override { return isSkillPlay; }
    virtual int ChooseAttack();
    virtual std::string SkillMotion(int skill) const { return skill ? "Skill" + std::to_string(skill + 1) : "Skill"; }

    int SkillCount() const;
    virtual int NextSkill();  // the index of the skill to use next; -1: none, so it makes an ordinary attack
    bool HasSkillReady() const;
    Task Charge(Vec3 to);

    // true during some skills: the boss neither walks nor attacks then, and nothing can hit it
    bool isSkillPlay = false;

private:
    bool ReappearsInLaterArea() const;
    Vec3 ShotStart(const BossShot* own, int shot) const;
    void BeginSkill(int skill, const std::string& motion);
    int nextSkillInOrder = 0;  // the skill to try first in modes with `Mode::bossesUseSkillsInOrder`
};
