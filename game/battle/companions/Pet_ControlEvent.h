// A companion that fights beside its player: keeps its place, finds somebody to fight as its class does, strikes, and
// helps with its skill. It thinks only in its owner's game; the others show what they are told. It sits on the root,
// which moves and has view and shape; the figure is a child of it.
#pragma once
#include <array>

#include "game/battle/rules/StatModifiers.h"
#include "game/core/Game.h"
#include "game/items/companions/PetSupport.h"

class EnemyBullet;
class EnemyControlEvent;
class PhotonControl;
class PlayerControlEvent;
class Pet_Info;
struct Combatant;

enum class PetKind { Fighter, Tanker, Assassin, Archer, Mage, SupportBuff, SupportDeBuff };

class Pet_ControlEvent : public Component, public PetSupport {
public:
    enum class PetBehaviourEvent { Attack, Hit, Dying, Skill, Clear };  // Skill: one that no hit interrupts

    struct Attack {
        int shots = 1;
        List<float> waits;       // seconds before each
        bool different = false;  // each after the first has a motion of its own
        bool flies = true;
    };

    // --- What a template sets
    std::array<Attack, 3> attacks;                             // two blows and the skill
    bool hasSkill1 = false, hasSkill2 = false;                 // it shoots; its skill has a second shot
    bool disRegardSkill1 = false;                              // it shoots, but not with its skill
    bool isSkillBaseOnDistance = false;                        // its skill goes to a place, not to somebody
    bool isSkillSuperArmor = false, willIgnoreBounce = false;  // no hit stops its skill; nobody is thrown by it
    bool isFindingRangeToAttack = false;                       // paces up and down beside its player
    bool useSpineEventSound = false;                           // the motions' own events sound
    float cutsceneDelay = .6f;
    Vec3 m_bulletHeight{0, 0, -.1f};
    Ref<SkeletonAnimation> pet, hitEffect;
    Ref<Node> blade;  // the box of those who fight at close quarters
    Ref<Node> spawnPointMonsterText, petType, stunEffect, freezeEffect, questionMark, exhaustMark;

    // --- Who it is
    std::string petName, OriginalName, petTypeName;  // OriginalName: as its sounds and shots are named
    PetKind kind = PetKind::Fighter;
    int petEquippedIndex = 0;  // its slot in the team
    float origSkillCooldown = 0;
    bool isMyCompanion = false;  // this game thinks for it
    bool isSummon = false;       // made by another one's skill, for so many seconds
    float summonTime = 0;
    Ref<Pet_Info> thisPetInfo;

    // --- Whose it is
    Ref<PhotonControl> player;  // it stays beside him, and helps him; the own character if nobody says otherwise
    int side = 0;               // see `Combatant`
    void Follow(PhotonControl& whom);

    // --- What it does now
    PetBehaviourEvent petBehaviourEvent = PetBehaviourEvent::Clear;
    Ref<Node> targetEnemy;  // the root
    int randomAttack = 0;   // what it strikes with: 1, 2, or 3 for its skill; 0: not chosen
    float tempSkillCooldown = 0, randomCooldownFromStart = 0;
    bool isFreeze = false, isStun = false;
    double drainDamage = 0;                        // of the hit that froze it: the monster drinks it
    float reflectedDamageShare = 0;                // of what it suffers, lent by other companions
    std::string LayerName;                         // the tile it stands on
    bool isPetWillBuffPlayer = false;              // its skill is on its way to its player
    std::array<bool, 4> isPetWillBuffCompanion{};  // that of the companion in this slot is on its way here

    int ViewId() const;
    int OwnerNumber() const;  // the player's number in the room
    void InstantiatePetData(float distanceToPlayer, float offsetToPlayer, float movementDistance,
                            float minusMovementDistance, float attack1Distance, float attack2Distance,
                            float skillDistance,
                            float absorbDuration);           // told by its owner's game, where no record brings it
    bool Near() const { return kind <= PetKind::Assassin; }  // fights at close quarters
    static const List<Pet_ControlEvent*>& AllOnField();      // whosever they are, oldest first
    bool InMyTeam() const;                                   // own, not called by a skill, and not fallen
    virtual double SkillBlow() const;                        // on monsters, in plain ones

    // --- Its skill helps and weakens (Support.cpp)
    // One of his companions' skills has reached him, or left him.
    static void Touch(PhotonControl& who, Shape& area, bool enters = true);
    void CheckBuff();  // its player
    void CheckBuffForCompanion(Pet_ControlEvent& other);
    virtual void CheckDebuff(EnemyControlEvent& monsterDebuffed);
    void ApplyStatModifier(int kind, double sum);

    // --- What happens to it (Damage.cpp)
    virtual void PetTakeDamage(Ref<EnemyControlEvent> enemy, double totalEnemyDamage, const std::string& enemyName = "",
                               const std::string& enemyAnimation = "");
    virtual void SetStun(float duration);
    void InstantiateDamageText(double totalEnemyDamage);
    void DamageReflect(Pet_ControlEvent& rival, double totalEnemyDamage);
    void ResetDrainDamage() { drainDamage = 0; }
    void ChangeForegroundHp(float fillAmount, bool active);
    void HitEffectsDelay(int randHitEffect);
    void ShowStun(bool on);
    void ShowFreeze(bool on);
    void PlayerDead();
    void SnowDamage();
    void DuringFreeze();

    // --- Shots, in every game (Shots.cpp)
    void InstantiateBullet(const std::string& attackAnim, Ref<Node> destination, int counter, float baseOnDistance,
                           bool isSkill = false);

    void PlaySFX(const std::string& sound) { PlaySFX(sound, sound); }
    void PlaySFX(const std::string& sound, const std::string& otherSound);  // in every game
    void PetAnim(std::string_view motion, bool loop, float speed = 1);      // in every game

    void OnCreated() override;
    void OnEnabled() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixedStep() override;
    void OnDisabled() override;
    void OnTriggerEnter(Shape& other) override;
    void OnTriggerExit(Shape& other) override;

protected:
    bool CheckUpdates();
    bool IsFriend(const Pet_ControlEvent& other) const { return other.isMyCompanion && other.side == side; }
    bool PlayerFacesRight() const;  // right
    bool IsInFrontRow() const { return petPositionIndex == 1 || petPositionIndex == 2; }
    bool IsOnScreen() const;       // by the camera
    bool IsOutOfPosition() const;  // where its class should not stand
    virtual void ApplyTeamPosition();
    virtual bool ShowsQuestionMark() const { return kind != PetKind::SupportBuff; }  // if it finds nobody
    void Loop(std::string_view motion, float speed = 1);

    // --- Moving.cpp
    void FollowPlayer();
    virtual float PositionToDistance() const;  // its place beside the player
    float DistanceForRunning() const;          // how far ahead of it while the player runs
    virtual float FollowSpeed() const { return .4f; }
    virtual bool RoamsNearPlayer() const;  // keeps near its player rather than at its place
    Vec3 To(float x) const;
    void Step(Vec3 to, float distance);
    void Run() { Loop(moveMotion, petMovementSpeedTimeScale); }
    void FaceToDestination(float x);
    void StopWandering() { isResting = isWandering = false; }
    virtual void ReturnToPosition();
    void KeepUpWithPlayer();
    virtual void ReturnNearPlayer();
    void PaceBesidePlayer();
    void StandBy();
    virtual void Wander();  // to a free place on its side of him
    void StartResting();

    // --- Targets.cpp
    virtual const Combatant* Target() const;
    // The living foe of least worth among those that fit; of equals the one that came first.
    const Combatant* FindLowestScoreEnemy(const std::function<bool(const Combatant&)>& isCandidate,
                                          const std::function<double(const Combatant&)>& score) const;
    void EnemyChecking();
    virtual const Combatant* FindEnemy();  // none held, and it may have one
    const Combatant* FindEnemyInReach(const std::function<bool(float x)>& isNear, bool preferWeakest = false);
    const Combatant* FindEnemyForAssassin() const;
    const Combatant* FindEnemyForTanker() const;
    const Combatant* FindEnemyForArcherMage() const;
    const Combatant* FindClosestEnemy(bool seenOnly) const;
    bool ShouldBuffPlayer() const;
    virtual void ChaseEnemy(const Combatant& target);
    void ChaseTarget();
    bool IsBusy() const;

    // --- Attacks.cpp
    float AttackReach(int attack) const;
    virtual bool IsSkillCoolingDown() const { return tempSkillCooldown > 0; }
    bool CanUseSkill() const;
    static void SetSkillReserved(bool reserved);  // one companion of the stage at a time
    virtual int ChooseAttackNumber() const;
    void PetAttack(int attack, Ref<Node> target, bool isPlayerTarget);
    void AttackNormal(int attack, Ref<Node> target);
    void CastSkill(Ref<Node> target, bool isPlayerTarget);
    void FindAllAllies();
    Task SetAttack(int attack, Ref<Node> whom, float skillX);
    virtual void Shoot(const std::string& motion, Ref<Node> whom, int shot, float skillX);
    Task CompleteAnim(std::string motion);
    Task TreantSkill();
    void MoveTreant();
    virtual void Begin(PetBehaviourEvent behaviour, const std::string& motion);  // and ends with it
    void EndSkill();                                                             // if it was about one
    virtual void FinishAction();
    void Leave(const std::string& motion);              // for good
    virtual bool Flinch(Ref<EnemyControlEvent> enemy);  // from a hit outside its skill; whether its bar tells
    bool InterruptAction();                             // by it: what it does ends, and its shots with it
    bool ShowsCutScene() const;
    Task PetCutScene(Ref<Node> target, bool isPlayerTarget);

    Ref<Node> leader;  // what moves its player
    bool isPlayerMoveAndNoBt = false;
    bool notHaveAttack2 = false;
    float speed = 0;    // of a step, now
    TaskHandle action;  // ends what it does now
    TaskHandle scene;   // that its skill begins with
    std::string exitMotion = "Pause", moveMotion = "Running";
    bool givesPermanentBuffs = false;  // what other companions get from it stays, and adds up
    bool isRandomFlee = false;         // it has chosen where to stroll
    bool isBackToPosition = false;     // it is on its way back to its player
    bool resistsKnockback = false;     // at close quarters no hit moves it

private:
    enum ModifierKind {
        AttackShare,
        AttackPoints,
        DefenceShare,
        DefencePoints,
        ReflectedDamage,
        MoveSpeedShare,
        AttackSpeedShare,
        ModifierKindCount
    };
    void UpdateQuestionMark();
    void UpdateSpeed();
    void UpdateReturnTimer();
    bool IsHeldByCutScene();
    void Fire(const std::string& motion, Ref<Node> whom, int shotNumber, float skillX, bool isSecondShot);
    void KnockBack(Vec3 attackerPosition);
    Task Shake(float away);
    Task StunDone();
    void TakeDamage(double damage);
    void ShowHealth();
    void PetDyingAnim();
    void BuffPlayer();
    void OnSkillAreaTouched(Shape& area, bool enters);

    StatModifiers<Pet_ControlEvent, ModifierKindCount> statModifiers;
    std::array<double, ModifierKindCount> modifierTotals{};
    double baseAttackMin = 0, baseAttackMax = 0, baseDefence = 0;  // without what is lent
    double basePvpAttackMin = 0, basePvpAttackMax = 0;             // its attack on players' companions
    PetSupport own;

    float randomSpeedRate = 0, randomSpeed = .1f, speedTimer = 0;
    float outOfReachSeconds = 0;  // seconds that it has been out of reach
    bool playerFacedRight = false, isBackToPositionDone = false;
    float lastPlayerX = 0, timeForBackToPosition = 0;
    bool isResting = false, isWandering = false;  // standing by: one or the other
    float remainingRestSeconds = 0, randomFlee = 0;
    bool isPacing = false, pacesRight = false;
    Vec3 aimOffset;  // of the spot from which it strikes, where there is up and down
    float returnOffset = 0;
    float questionTimer = 0, exhaustTimer = 0;  // out of breath where its class should not stand
    bool isTreantWillMove = false;
    float treanOrigPosition = 0;
};

class PetDamage : public Component {  // on what strikes for a companion, its box below or on it
public:
    Ref<Node> parentCompanion;  // the root; found above if nobody sets it
    Ref<EnemyBullet> shot;      // beside it; none on a blade

    static Ref<PetDamage> Of(const Shape& box);  // none if it strikes for nobody
    Ref<Pet_ControlEvent> Companion();
    void OnCreated() override;

private:
    Ref<Node> cachedParent;
    Ref<Pet_ControlEvent> companion;
};
