// A monster on the field: how it is made, stands beside its target, strikes, is thrown and falls. This is the only
// holder of its state. What travels sits on the root; this on the root's first child, beside figure, shape and
// `EnemyInfo`. It thinks only in the game that leads; hits are shown in every game.
#pragma once
#include <array>

#include "game/battle/rules/StatModifiers.h"
#include "game/core/Game.h"

namespace engine {
class ClipPlayer;
class Shape;
struct SkeletonEvent;
}  // namespace engine
class EnemyInfo;
struct Moment;
struct Combatant;
struct Strike;
struct ThrowRow;

enum class eMonsterType { Normal, Elite, Boss };

class EnemyControlEvent : public Component {
public:
    enum class EMonsterType { NORMAL, STAGE_BOSS, BOSSRAID, BATTLETOWER, END };
    enum class EnemyBehaviourEvent { Attack, Hit, Skill, Dying, WalkToPlayer, Idle, Flee };
    enum class MeleeType { IsNotMelee, ShortMelee = 2, Melee, LongMelee };  // the number is the reach
    enum class SummonState { IDLE, Walking, Skill, Dying };
    enum class ShotsFrom { Ground, Body, High, Hands };

    struct Skill {
        float cooldown = 0;  // seconds that it still rests
        int shots = 0;
        List<float> waits;  // before each shot
    };

    // --- What a template sets
    EMonsterType m_eMonsterType = EMonsterType::NORMAL;
    std::string InitialName = "Gd";  // before the root's name: on the ground, in the air, high above
    int attackCount = 1;
    bool monsterHasSkill = false, isCanBounce = false;
    bool useSpineEventSound = false, useSpineEventRangeAttack = false;  // the motion's own events sound, and shoot
    float totalNumberAttack1 = 0, totalNumberAttack2 = 0;               // shots of a blow
    List<float> frameForAttack1, frameForAttack2;                       // seconds before each
    std::array<Skill, 5> skills;
    MeleeType Attack1IsMelee{}, Attack2IsMelee{}, Skill1IsMelee{};  // of shooting monsters that also strike
    ShotsFrom shotsFrom = ShotsFrom::Ground;
    float dashAfter = 0, dashDistance = 0, dashTimeScale = 1;  // its skill ends in a dash, if there is a distance
    std::string knocksDown;                                    // the motion that throws players down
    float skillCooldown = 20;
    bool AttackSolo = false;  // knows one blow only
    bool IsEffectFlip = true;

    Ref<SkeletonAnimation> enemy, hitEffect, bossSkillEffect;
    Ref<ClipPlayer> enemyBounceGround;  // plays the throws
    Ref<Node> poisonEffect, freezeEffect, stunEffect, spawnPointMonsterText, spawnPointDropItem;
    Ref<Node> Damage, ChargingPos, SkillChargingPos;  // the box that strikes; hands
    List<Ref<Node>> AddChargingPos;

    // --- What it does now
    EnemyBehaviourEvent enemyBehaviourEvent = EnemyBehaviourEvent::WalkToPlayer;
    eMonsterType ForestMonsterType{};
    SummonState m_SummonCurrentState{};
    std::string OriginalName, LayerName;  // without digits and blanks, for its sounds; the tile it stands on
    Ref<EnemyInfo> m_pEnemyInfo;
    Ref<Node> Player, targetObj;  // whom it has chosen; whom it chases now
    float enemyMoveSpeed = 0, enemyMoveSpeedTimescale = 1, enemyAttackSpeedTimescale = 1;  // a step; of its motions
    float distanceToPlayer = 0;  // the spot it holds: its x, or of shooting monsters the distance. 0: none
    bool isRandomDistanceDone = false;
    float tempPosition = 0, tempPos = 0, rangeToFlee = 0, rangeDistance1 = 0, rangeDistance2 = 0;
    bool isEntranceAnimDone = true, returnEnemy = false;
    bool isSkillUsed = false, isStun = false;  // held by a player's skill; by a throw that stuns

    bool isFreezeFragment = false, isPoisonFragment = false, isStunFragment = false;
    float freezeDuration = 0, poisonDuration = 0, stunDuration = 0;  // seconds left, or what the next one will last

    bool isSwordWillDamage = true, isSkillWillDamage = true, isPetWillDamage = true;
    bool isSkillBouncePlaying = false, isSecondBounceIsPlaying = false, isPushBackPlaying = false;
    bool isUpAlreadyByNormalAttack = false;
    float skillBounceSpeed = .6f;  // at which it falls
    int strengthBounce = 0;
    Ref<Node> petUseSkillIgnoreBounce;  // while its skill goes on, blows throw nobody
    bool isSuperArmor = false, isInvincibility = false;
    double lastHitTime = -1;  // on the scaled clock: a moment later who leads has heard of it, too

    Ref<Node> Root() const { return root; }
    bool Dead() const;
    bool LiesDown();                                      // thrown down, on the ground
    virtual bool IsUntouchable() const { return false; }  // nothing that meets it strikes it
    int ViewId() const;

    // --- What others do with it
    void ReleaseAttackSpot();                   // the one it holds beside its target
    virtual void Struck(const Strike& strike);  // flinches or is thrown
    void ApplyStatusEffect(int effect);         // 0 freeze, 1 poison, 2 stun; where it leads
    void Recover(int effect);
    void freeze();  // at once, whatever it does
    void OffStunEffect();
    enum Weakness { Attack, Defence, MoveSpeed, AttackSpeed, WeaknessCount };
    void Weaken(Weakness weakness, int companionSlot, double shareOrPoints,
                float seconds);  // a share, or above 1 so many points
    void SendWeakness(Weakness weakness, int companionSlot, float shareOrPoints,
                      float seconds) const;  // to the other games
    void setDefaultAfterDying();             // for its next life
    Task EntranceAnimationTimer();

    void EnemyAnim(bool loop, std::string_view anim, float timeScale);
    virtual void EnemyHitAnim(std::string_view name, std::string_view tagOfObject, float colPosition,
                              std::string_view colName, int randomForHit12, int randomForHit3,
                              std::string_view playerComboAttack);
    void EnemyDodgeDamage();  // a white "Miss"
    void HitEffects1(float number);
    void InstantiateSkillHitEffect(const std::string& skillNameUsed, bool isFlipX, Ref<Node> hitter);
    void InstantiatePetHitEffect(const std::string& colName, float colPosition, Ref<Node> striker = {});
    void MonsterTextDelay(double totDamage, const std::string& style);  // here and in the other games

    // What another game has told: the same throw, shot or death here.
    void EnemyBounceAnimation(const std::string& Name, bool isLowerPosition, int type, const std::string& colName,
                              int playerViewid, bool isLeft);
    void CheckBossRaidBounce();
    bool IsBouncing() const { return isSkillBouncePlaying || isSecondBounceIsPlaying; }
    bool IsThrown() const { return IsBouncing() || isPushBackPlaying; }
    void Land();  // while it is thrown, each step
    virtual void InstantiateBullet(const std::string& attackAnim, int count, Ref<Node> targetObj);
    virtual Task InstantiateBullet(std::string attackAnim, List<Vec3> from, List<Vec3> to, float timing, int count,
                                   float duration, Ref<Node> targetObj);

    virtual std::string SoundName(std::string_view what) const;  // "Attack1", "Hit", "Dying"...
    virtual void EnemyDyingAnim();
    void UpdateMonsterDying(int nViewID);
    void RestartMove();

    void OnCreated() override;
    void OnEnabled() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixedStep() override;
    void OnTriggerEnter(Shape& other) override;
    void OnTriggerExit(Shape& other) override;
    void OnDisabled() override;
    void ApplyStatModifier(int kind, double sum);

    // Of the shots' room: makes one. Of the temple's: whom a spawn point's monster may chase.
    static inline void (*launchShot)(EnemyControlEvent& monster, const std::string& attackAnim, int count,
                                     Ref<Node> target) = nullptr;
    static inline const Combatant* (*targetNearSpawnPoint)(EnemyInfo& monster) = nullptr;

protected:
    struct Choice {
        bool skill;
        int number;  // below 0: a pause
    };
    virtual Choice Choose();  // on its spot beside the target
    virtual float AttackReach();
    virtual void OnAttackStarted(int attack) {}  // right after the motion began
    virtual Task UseSkill(Ref<Node> target, int skill);
    virtual bool IsBusy() { return false; }  // something of its own goes on: it neither walks nor thinks

    void Begin(EnemyBehaviourEvent behaviour, Task task);  // in place of what it did
    void ResumeChase();                                    // the same, without anything new
    void Loop(std::string_view motion, float speed);       // unless it plays already
    Task WaitForMotion(std::string anim, float speed);     // until it is over
    void Sound(std::string_view what, float delay, float startSeconds);
    void SetAttack(std::string attackAnim, int shotCount, List<float> shotDelays);  // its shots
    void SkillCooldownStart(int skill);                                             // runs on whatever else it does
    void Shoot(const std::string& attackAnim, int shot);                            // in all games
    void Face(bool right);                                                          // unless it is thrown just now
    void Turn(bool right);

    Ref<Node> root;
    bool isRanged = false, isNewMonsterKind = false;
    float distanceSpread = 0;        // of its shots' distance, which it draws
    Vec2 ends{-4, 95};               // of the stage: beyond them it shoots from its target's other side
    float heightTolerance = .1f;     // where one also walks up and down, it strikes who stands so much higher or lower
    float skillWindUpSeconds = .5f;  // seconds for which it leans back

private:
    struct StatusEffect {
        bool EnemyControlEvent::*on;
        float EnemyControlEvent::*left;
        Ref<Node> EnemyControlEvent::*marker;
        int& whole;
        const char* motion;
    };
    static const StatusEffect statusEffects[3];  // freeze, poison, stun
    void ResetEffectDurations();
    void StandInLane();
    void SetUpHitBox();
    double UnweakenedDefence() const;

    // --- Chase.cpp
    void UpdateBehaviour(const Moment& now);
    const Combatant* FindClosestTarget();
    void Chase(const Moment& now);
    void WalkHome(const Moment& now);
    bool IsSpotTaken(float spot) const;
    void Step(const Moment& now, float x, Vec3 target, float speed);
    bool Level(const Moment& now, Vec3 at, Vec3 target) const;
    void CloseIn(const Moment& now, Vec3 target);
    void KeepShootingDistance(const Moment& now, Vec3 target);
    Choice ReplaceMeleeChoice(Choice next, MeleeType meleeType, bool standsLeft) const;
    void FleeFromCrowd(bool right);
    void EnemyFleeAnim(bool right);
    void Flee(const Moment& now);
    void ApplyThrownPosition();
    bool FallToGround();

    // --- Attacks.cpp
    void PerformChoice(Choice next);
    void End(bool mayFlee);
    Task ShootAll(std::string attackAnim, int shotCount, List<float> shotDelays);
    Task PauseOnSpot();
    Task WindUp(Ref<Node> target, float seconds);
    void LeanBack(float seconds);
    void ShowRemoteWindUp();
    Task EnemyAttackAnim(Ref<Node> target, int atkType);
    Task EnemySkillAnim(Ref<Node> target, int skill);
    Task MoveEnemyTranslate(Vec3 playerPosition);

    // --- Throws.cpp
    bool Throw(const ThrowRow& row, bool onGround, bool toTheLeft);
    void Move(const char* state, bool toTheLeft, float away, float up);
    bool PushBack(bool toTheLeft);
    bool Lift(bool onGround, bool toTheLeft);
    bool BounceAgain();
    bool ThrowBySword(int comboStep, bool onGround, bool toTheLeft);
    bool ThrowBySkill(const std::string& skill, const std::string& boxName, bool low, bool left, Ref<Node> player);
    bool ThrowByCompanion(const std::string& box, bool low, bool left);
    void ShowChargeImpact(Ref<Node> player);
    bool ResistsKnockback() const;
    bool IsInAir() const;
    bool IsHeldByCompanion() const;
    void StruckByCompanion(const Strike& strike, bool onGround, bool toTheLeft,
                           const std::function<void(std::string_view, int)>& sendThrow);
    Task Flinch(std::string motion, float speed, float lengthDivisor);
    void SendFlinch(std::string_view strikerKind, std::string_view strikerTag, const Strike& strike, int motionVariant,
                    int speedVariant, std::string_view comboOrSkill) const;
    Task BossRaidBounce();

    void ShowLanding();
    Task ShowSecondSpark();

    void RemoveWeaknessCalls(int weakness) const;

    StatModifiers<EnemyControlEvent, WeaknessCount> statModifiers;
    std::array<double, WeaknessCount> left{1, 1, 1, 1};  // of its own strength
    std::array<float, 3> effectMarkerX{};
    float reach = 0;
    TaskHandle action, shootTask, shakeTask;  // the first ends its present state
    bool hasBounceSmoke = false;
    float leans = 0;  // for so many seconds
    int smokeAnimCount = 0;
};

class EnemyControlEvent_Stage : public EnemyControlEvent {};
