// A monster on the field: how it is set up, chases and attacks its target, is thrown by hits and dies. The root node
// moves and has the network view; this component is on the root's first child, with figure, shape and `EnemyInfo`. Only
// the game of the room's master decides what a monster does; every player's game shows the hits.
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
struct ThrowRule;

enum class eMonsterType { Normal, Elite, Boss };

class EnemyControlEvent : public Component {
public:
    enum class EMonsterType { NORMAL, STAGE_BOSS, BOSSRAID, BATTLETOWER, END };
    enum class EnemyBehaviourEvent { Attack, Hit, Skill, Dying, WalkToPlayer, Idle, Flee };
    // the value is the distance from which it strikes
    enum class MeleeType { IsNotMelee, ShortMelee = 2, Melee, LongMelee };
    enum class SummonState { IDLE, Walking, Skill, Dying };
    enum class ShotOrigin { Ground, Body, High, Hands };

    struct Skill {
        float cooldown = 0;  // seconds until it can be used again
        int shots = 0;
        List<float> waits;  // seconds to wait before each shot
    };

    // --- Set by the template in monsters.ui or bosses.ui
    EMonsterType m_eMonsterType = EMonsterType::NORMAL;
    std::string InitialName = "Gd";  // prefix of the root's name: "Gd" on the ground, "Md" in the air, "Ar" high above
    int attackCount = 1;
    bool monsterHasSkill = false, isCanBounce = false;
    // Events in its skeleton's motions start its sounds (first value) and its shots (second value).
    bool useSpineEventSound = false, useSpineEventRangeAttack = false;
    float totalNumberAttack1 = 0, totalNumberAttack2 = 0;  // number of shots in each attack
    List<float> frameForAttack1, frameForAttack2;          // seconds to wait before each shot
    std::array<Skill, 5> skills;
    MeleeType Attack1IsMelee{}, Attack2IsMelee{}, Skill1IsMelee{};  // of a shooting monster: which attacks are blows
    ShotOrigin shotsFrom = ShotOrigin::Ground;
    // a dash during its skill, after `dashAfter` seconds; `dashDistance` 0: it does not dash
    float dashAfter = 0, dashDistance = 0, dashTimeScale = 1;
    std::string knocksDown;  // the motion that throws players down
    float skillCooldown = 20;
    bool AttackSolo = false;  // always uses its first attack
    bool IsEffectFlip = true;

    Ref<SkeletonAnimation> enemy, hitEffect, bossSkillEffect;
    Ref<ClipPlayer> enemyBounceGround;  // plays the clips that throw it
    Ref<Node> poisonEffect, freezeEffect, stunEffect, spawnPointMonsterText, spawnPointDropItem;
    Ref<Node> Damage, ChargingPos, SkillChargingPos;  // its hit box; the hands from which shots start
    List<Ref<Node>> AddChargingPos;

    // --- Its present state
    EnemyBehaviourEvent enemyBehaviourEvent = EnemyBehaviourEvent::WalkToPlayer;
    eMonsterType ForestMonsterType{};
    SummonState m_SummonCurrentState{};
    // `OriginalName`: its name without digits and blanks, for its sounds. `LayerName`: the tile it stands on.
    std::string OriginalName, LayerName;
    Ref<EnemyInfo> m_pEnemyInfo;
    // `Player`: the character or castle that it has chosen. `targetObj`: the target that it chases now.
    Ref<Node> Player, targetObj;
    // `enemyMoveSpeed`: units in each fixed step. The others: factors for the speed of its motions.
    float enemyMoveSpeed = 0, enemyMoveSpeedTimescale = 1, enemyAttackSpeedTimescale = 1;
    // the spot that it has reserved beside its target: its x, or for shooting monsters the distance to the target. 0:
    // none is reserved
    float distanceToPlayer = 0;
    bool isRandomDistanceDone = false;
    float tempPosition = 0, tempPos = 0, rangeToFlee = 0, rangeDistance1 = 0, rangeDistance2 = 0;
    // `returnEnemy`: it bursts, and does nothing else until it is removed.
    bool isEntranceAnimDone = true, returnEnemy = false;
    // `isSkillUsed`: a player's skill holds it still. `isStun`: a throw has stunned it.
    bool isSkillUsed = false, isStun = false;

    bool isFreezeFragment = false, isPoisonFragment = false, isStunFragment = false;
    // Seconds until the effect ends; while the effect is off, how long the next one will last.
    float freezeDuration = 0, poisonDuration = 0, stunDuration = 0;

    // Whether the next touch of such a box hurts: one that stays inside the monster hurts it only once.
    bool isSwordWillDamage = true, isSkillWillDamage = true, isPetWillDamage = true;
    void LetNextHitsCount() { isSwordWillDamage = isSkillWillDamage = isPetWillDamage = true; }
    bool isSkillBouncePlaying = false, isSecondBounceIsPlaying = false, isPushBackPlaying = false;
    bool isUpAlreadyByNormalAttack = false;
    float skillBounceSpeed = .6f;  // units a fixed step while it falls
    int strengthBounce = 0;
    Ref<Node> petUseSkillIgnoreBounce;  // while this companion's skill goes on, no sword or other companion throws it
    bool isSuperArmor = false, isInvincibility = false;
    // `Time::now` at the last hit. Right after a hit, other players' games ignore the monster's place that the master's
    // game sends, because it is still the place from before the hit.
    double lastHitTime = -1;

    Ref<Node> Root() const { return root; }
    bool Dead() const;
    bool IsLyingDown();                                    // it was thrown down and lies on the ground
    virtual bool IsInvulnerable() const { return false; }  // true while no hit counts
    int ViewId() const;

    // --- Called by others
    void ReleaseAttackSpot();                   // frees the spot that it has reserved beside its target
    virtual void Struck(const Strike& strike);  // reacts to a hit: flinches or is thrown
    enum StatusKind { Freeze, Poison, Stun };
    void ApplyStatusEffect(int effect);  // a `StatusKind`, as a number that is also sent to the other players' games
    void Recover(int effect);
    void freeze();  // freezes it at once, and stops what it was doing
    void OffStunEffect();
    enum Weakness { Attack, Defence, MoveSpeed, AttackSpeed, WeaknessCount };
    // Weakens the monster for some seconds. `shareOrPoints`: above 1 it is points, else a share.
    void Weaken(Weakness weakness, int companionSlot, double shareOrPoints, float seconds);
    // Sends a weakening to the other players' games.
    void SendWeakness(Weakness weakness, int companionSlot, float shareOrPoints, float seconds) const;
    void setDefaultAfterDying();  // clears all effects and states, for a new life
    Task EntranceAnimationTimer();

    void EnemyAnim(bool loop, std::string_view anim, float timeScale);
    void PlayOnce(std::string_view motion, float speed = 1) { EnemyAnim(false, motion, speed); }
    void Repeat(std::string_view motion, float speed = 1) { EnemyAnim(true, motion, speed); }
    virtual void EnemyHitAnim(std::string_view name, std::string_view tagOfObject, float colPosition,
                              std::string_view colName, int randomForHit12, int randomForHit3,
                              std::string_view playerComboAttack);
    void EnemyDodgeDamage();  // shows a white "Miss"
    void HitEffects1(float number);
    void InstantiateSkillHitEffect(const std::string& skillNameUsed, bool isFlipX, Ref<Node> hitter);
    void InstantiatePetHitEffect(const std::string& colName, float colPosition, Ref<Node> striker = {});
    void MonsterTextDelay(double totDamage, const std::string& style);  // shows the damage to every player

    // --- Called by other players' games, to repeat a throw, shot or death here
    void EnemyBounceAnimation(const std::string& Name, bool isLowerPosition, int type, const std::string& colName,
                              int playerViewid, bool isLeft);
    void CheckBossRaidBounce();
    bool IsBouncing() const { return isSkillBouncePlaying || isSecondBounceIsPlaying; }
    bool IsThrown() const { return IsBouncing() || isPushBackPlaying; }
    void Land();  // brings it down, called in each step while it is thrown
    virtual void InstantiateBullet(const std::string& attackAnim, int count, Ref<Node> targetObj);
    virtual Task InstantiateBullet(std::string attackAnim, List<Vec3> from, List<Vec3> to, float timing, int count,
                                   float duration, Ref<Node> targetObj);

    virtual std::string SoundName(std::string_view what) const;  // `what`: "Attack1", "Hit", "Dying"...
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

    // Makes a shot. Set by `shots/Launch.cpp`.
    static inline void (*launchShot)(EnemyControlEvent& monster, const std::string& attackAnim, int count,
                                     Ref<Node> target) = nullptr;
    // Finds whom a spawn point's monster may chase; null: nobody. Set by `spawn/CooperativeDungeonSpawnPoint.cpp`.
    static inline const Combatant* (*findTargetNearSpawnPoint)(EnemyInfo& monster) = nullptr;

protected:
    struct Choice {
        bool skill;
        int number;  // of the attack or skill; below 0: a pause
    };
    virtual Choice Choose();  // what it does next, once it has reached its spot
    virtual float AttackReach();
    virtual void OnAttackStarted(int attack) {}  // called right after the attack's motion began
    virtual Task UseSkill(Ref<Node> target, int skill);
    // true while it must neither walk nor choose an attack, for example during a boss's skill
    virtual bool IsBusy() { return false; }

    void Begin(EnemyBehaviourEvent behaviour, Task task);  // stops what it was doing and does this
    void StopAction();                                     // it will then chase its target again
    void Loop(std::string_view motion, float speed);       // starts the motion, unless it plays already
    Task WaitForMotionEnd(std::string anim, float speed);  // time does not count while the monster is frozen
    void Sound(std::string_view what, float delay, float startSeconds);
    void SetAttack(std::string attackAnim, int shotCount, List<float> shotDelays);  // starts the shots of an attack
    void SkillCooldownStart(int skill);
    void Shoot(const std::string& attackAnim, int shot);  // makes the shot in every player's game
    void Face(bool right);                                // turns it, unless it is being thrown
    void Turn(bool right);

    Ref<Node> root;
    bool isRanged = false, isNewMonsterKind = false;
    float shootingDistanceVariation = 0;  // how much shorter than its reach a random shooting distance may be
    // x of the stage's ends; from a place beyond them it would not shoot, but from its target's other side
    Vec2 ends{-4, 95};
    float heightTolerance = .1f;     // with two axes: how far above or below it a target may stand to be struck
    float skillWindUpSeconds = .5f;  // how long it leans back before a skill

private:
    struct StatusEffect {
        bool EnemyControlEvent::*on;
        float EnemyControlEvent::*left;
        Ref<Node> EnemyControlEvent::*marker;
        int& whole;
        const char* motion;
    };
    static const StatusEffect statusEffects[3];  // by `StatusKind`
    void ResetEffectDurations();
    void EndStatusEffects();
    void SetReachByTag(std::string_view tag);
    void SetDisplayLane();
    void SetUpHitBox();
    double DefenceBeforeWeakening() const;
    void ChangeStat(Weakness weakness, double shareLeft, double change);

    // --- Chase.cpp
    void UpdateBehaviour(const Moment& now);
    void ChooseOpponent();
    const Combatant* FindClosestTarget();
    const Combatant* FindTarget(const Moment& now);
    Vec3 PlaceToAttack(const Combatant& target, const Moment& now) const;
    void Chase(const Moment& now);
    void WalkHome(const Moment& now);
    bool IsSpotTaken(float spot) const;
    void Step(const Moment& now, float x, Vec3 target, float speed);
    bool IsAtHeightOf(Vec3 target, const Moment& now) const;  // always true where nobody walks up and down
    float ReachOnField(const Moment& now);
    int CountTakenSpots(float frontSpot, float side) const;
    void ApproachTarget(const Moment& now, Vec3 target);
    void ChooseShootingDistance(const Moment& now);
    float XAtDistance(float targetX, float side, float distance) const;
    float ShootingX(float targetX, float side) const;
    MeleeType MeleeTypeOf(Choice choice) const;
    void KeepShootingDistance(const Moment& now, Vec3 target);
    void AttackIfNearEnough(Choice next, float targetX, float side, float shootingSpot);
    bool HasBackedOff(float distance);
    Choice ReplaceMeleeChoice(Choice next, MeleeType meleeType, bool standsLeft) const;
    void FleeFromCrowd(bool right);
    void EnemyFleeAnim(bool right);
    void Flee(const Moment& now);
    void StopAtWall();
    void MoveRootToThrownBody();
    bool FallToGround();

    // --- Attacks.cpp
    void PerformChoice(Choice next);
    void End(bool mayFlee);
    Task FireShots(std::string attackAnim, int shotCount, List<float> shotDelays);
    Task PauseOnSpot();
    Task WindUp(Ref<Node> target, float seconds);
    void LeanBack(float seconds);
    void ShowWindUpOnRemoteCopy();
    Task EnemyAttackAnim(Ref<Node> target, int atkType);
    Task EnemySkillAnim(Ref<Node> target, int skill);
    Task MoveEnemyTranslate(Vec3 playerPosition);

    // --- Throws.cpp
    bool Throw(const ThrowRule& row, bool onGround, bool toTheLeft);
    void Move(const char* state, bool toTheLeft, float away, float up);
    bool PushBack(bool toTheLeft);
    bool Lift(bool onGround, bool toTheLeft);
    bool BounceAgain();
    bool ThrowBySword(std::string_view how, bool onGround, bool toTheLeft);
    bool ThrowBySkill(const std::string& skill, const std::string& boxName, bool low, bool left, Ref<Node> player);
    bool ThrowByCompanion(const ThrowRule& row, bool low, bool left);
    void ShowChargeImpact(Ref<Node> player);
    bool ResistsKnockback() const;
    bool IsInAir() const;
    bool IsHeldByCompanion() const;
    void ReactToSword(const Strike& strike, bool onGround, bool toTheLeft);
    void ReactToSkill(const Strike& strike, bool onGround, bool toTheLeft);
    void ReactToCompanionHit(const Strike& strike, bool onGround, bool toTheLeft);
    void FlinchFromCompanion(const Strike& strike);
    void FlinchFromPlayer(const Strike& strike, const char* strikerTag, std::string_view comboOrSkill);
    // Other players' games repeat the throw. `name`: the skill, or the step of the sword's combo.
    void SendThrow(const Strike& strike, std::string_view name, int kind, bool onGround, bool toTheLeft) const;
    Task Flinch(std::string motion, float speed, float lengthDivisor);
    void SendFlinch(std::string_view strikerKind, std::string_view strikerTag, const Strike& strike, int motionVariant,
                    int speedVariant, std::string_view comboOrSkill) const;
    Task BossRaidBounce();

    void ShowLanding();
    Task ShowSecondHitSpark();

    void RemoveBufferedWeaknessCalls(int weakness) const;

    StatModifiers<EnemyControlEvent, WeaknessCount> statModifiers;
    std::array<double, WeaknessCount> strengthLeft{1, 1, 1, 1};  // share of each strength that is left after weakenings
    std::array<float, 3> effectMarkerX{};
    float reach = 0;
    TaskHandle action, shootTask, shakeTask;  // `action` runs what `enemyBehaviourEvent` names
    bool hasBounceSmoke = false;
    float leans = 0;  // seconds since it began to lean back
    int smokeAnimCount = 0;
};

class EnemyControlEvent_Stage : public EnemyControlEvent {};
