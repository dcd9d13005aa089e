// A fighter in a duel: it walks up to its target and strikes by itself, until one side has fallen.
#pragma once
#include "game/modes/duel/Duel.h"

class PVP_Controller : public Component {
public:
    enum Kind { Character, TeamFighter, Companion } kind = Character;
    struct Skill {  // can be used once in each duel
        std::string name;
        int cost = 0;
        bool used = false;
    };

    std::string name;
    int side = 1, place = 4, gender = 0, level = 1, grade = 0, mp = 0, maxMp = 0, dexterity = 0;
    double hp = 1, maxHp = 1, attackMin = 1, attackMax = 1, defense = 0;
    bool shoots = false;  // it strikes from where it stands
    // Both in seconds. The gauge is only shown: in duels companions use no skills.
    float secondsToFillGauge = 0, gauge = 0;
    List<Skill> skills;
    Vec3 home;
    // Whom it strikes, and who strikes it. A companion or a team's character can only be hurt by its `hitter`.
    Ref<PVP_Controller> target, hitter;

    bool IsAlive() const { return hp >= 1; }
    void Begin();
    void Struck(PVP_Controller& attacker, bool bySkill);
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    struct Habits;
    const Habits& OwnHabits() const;
    void Play(const std::string& motion, float pace = 1, bool loop = false);
    void Loop(const std::string& motion) { Play(motion, 1, true); }
    void Face(Vec3 at);
    void PlayVoice(const char* companionSuffix, const char* characterSound, int voiceCount);
    void ShowSkillEffect(const std::string& skill);
    void EndSkill();
    Task Enter();
    Task Fight();  // chooses targets and strikes them, until the duel is over
    void KeepOrChooseTarget();
    Task WalkToTarget();
    Task WalkHome();
    Task PlayHitReaction();
    bool ReachTarget();  // walks on towards its target; true once it can strike
    bool StepTowards(Vec3 goal);
    Task StrikeTarget();
    std::string NextMotion(const Skill* skill);  // the motion for the next blow; `skill` is null for an ordinary one
    void LandBlow(const Skill* skill);           // hits the target, if it is still there, or shoots at it
    bool CanBeHurtBy(const PVP_Controller& attacker) const;
    bool TakesCriticalHit() const;
    double RandomAttack() const;  // between its least and its most
    void ShowDamage(double damage, bool isCritical);
    void CryOut();
    bool IsInterruptedBy(bool skill) const;  // by a blow, or by a skill
    void Interrupt();                        // it stops what it does, and shows that it was hit
    void ReleaseTarget();
    void Fall();
    Skill* ChooseReadySkill();
    Skill* UseSkill();
    float MotionLength(const std::string& motion) const;
    Ref<SkeletonAnimation> figure;
    Ref<Node> skillEffect;
    TaskHandle currentAction;
    int combo = 0;
    bool isAttacking = false, isCasting = false;  // a skill is an attack, too
    // Set when a blow has interrupted this fighter: until it has struck again, no other blow can interrupt it.
    // Otherwise the fighter that strikes first would never be hurt.
    bool resistsInterruption = false;
};

class PVP_EnemyBullet : public Component {  // flies to its target and strikes there
public:
    Ref<PVP_Controller> shooter, target;
    bool isSkill = false;
    void OnFixedStep() override;
};
