// A companion that fights beside its player: it keeps its place, finds targets as its class does, attacks, and uses its
// skill. Its owner's game decides what it does; in other players' games it is a copy that shows the same. This
// component is on the companion's root node, which moves and has the `NetworkView` and the `Shape`; the figure is a
// child of the root.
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
    // Skill is only for skills that no hit interrupts; all others count as Attack
    enum class PetBehaviourEvent { Attack, Hit, Dying, Skill, Clear };

    struct Attack {
        int shots = 1;
        List<float> waits;       // seconds before each shot
        bool different = false;  // each shot after the first has a motion of its own
        bool flies = true;
    };

    static constexpr int skillAttack = 3;  // the number of its skill, after attacks 1 and 2

    // --- Set by the companion's template
    std::array<Attack, skillAttack> attacks;
    // `hasSkill1`: it shoots. `hasSkill2`: its skill fires a second shot, too.
    bool hasSkill1 = false, hasSkill2 = false;
    bool disRegardSkill1 = false;        // its attacks shoot, but its skill has no first shot
    bool isSkillBaseOnDistance = false;  // its skill aims at a place ahead, not at a fighter
    // `isSkillSuperArmor`: no hit stops its skill. `willIgnoreBounce`: while its skill goes on, no sword or other
    // companion throws the monsters that the skill has hit.
    bool isSkillSuperArmor = false, willIgnoreBounce = false;
    bool isFindingRangeToAttack = false;  // walks up and down beside its player instead of fighting
    bool useSpineEventSound = false;      // sounds come from events in its motions
    float cutsceneDelay = .6f;
    Vec3 m_bulletHeight{0, 0, -.1f};
    Ref<SkeletonAnimation> pet, hitEffect;
    Ref<Node> blade;  // the box that strikes, of companions who fight at close quarters
    Ref<Node> spawnPointMonsterText, petType, stunEffect, freezeEffect, questionMark, exhaustMark;

    // --- Identity
    // `OriginalName`: `petName` without digits, '-' and blanks, for the names of its sounds and shots
    std::string petName, OriginalName, petTypeName;
    PetKind kind = PetKind::Fighter;
    int petEquippedIndex = 0;  // its slot in the team
    float origSkillCooldown = 0;
    bool isMyCompanion = false;  // this player's game decides what it does
    bool isSummon = false;       // summoned by another companion's skill, for `summonTime` seconds
    float summonTime = 0;
    Ref<Pet_Info> thisPetInfo;

    // --- Its player
    Ref<PhotonControl> player;  // the character whom it follows and helps; if not set, this player's own
    int side = 0;               // 0: the players' side; in the arena each team has its own
    void Follow(PhotonControl& whom);

    // --- What it does now
    PetBehaviourEvent petBehaviourEvent = PetBehaviourEvent::Clear;
    Ref<Node> targetEnemy;  // the target's root
    int randomAttack = 0;   // the chosen attack: 1, 2, or `skillAttack`; 0: none
    float tempSkillCooldown = 0, randomCooldownFromStart = 0;
    bool isFreeze = false, isStun = false;
    double drainDamage = 0;          // damage of the snow lady's hit that froze it; she heals by it
    float reflectedDamageShare = 0;  // share of its damage that goes back to the attacker, by other companions' skills
    std::string LayerName;           // the tile it stands on
    bool isPetWillBuffPlayer = false;  // its skill was used, but has not reached its player yet
    // The companion in this slot of the team has used its skill, but the skill has not reached this companion yet.
    std::array<bool, 4> isPetWillBuffCompanion{};

    int ViewId() const;
    int OwnerNumber() const;  // the number that its owner has in the room
    void InstantiatePetData(float distanceToPlayer, float offsetToPlayer, float movementDistance,
                            float minusMovementDistance, float attack1Distance, float attack2Distance,
                            float skillDistance,
                            float absorbDuration);  // its owner's game sends these if the companion has no `PetRecord`
    bool Near() const { return kind <= PetKind::Assassin; }  // fights at close quarters
    static const List<Pet_ControlEvent*>& AllOnField();      // companions of all players, oldest first
    bool IsInMyTeam() const;                                 // this player's, not summoned, and not dying
    virtual double SkillBlow() const;  // damage of its skill to monsters, as a multiple of a plain attack

    // --- Its skill helps its player and companions, and weakens monsters (Support.cpp)
    static void OnCharacterEnters(PhotonControl& who, Shape& area);  // `area` may be that of a companion's skill
    static void OnCharacterLeaves(PhotonControl& who, Shape& area);
    void CheckBuff();  // applies its skill to its player
    void CheckBuffForCompanion(Pet_ControlEvent& other);
    virtual void CheckDebuff(EnemyControlEvent& monsterDebuffed);
    void ApplyStatModifier(int kind, double sum);

    // --- Damage, stuns and death (Damage.cpp)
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

    // --- Shots, which every player's game shows (Shots.cpp)
    void InstantiateBullet(const std::string& attackAnim, Ref<Node> destination, int counter, float baseOnDistance,
                           bool isSkill = false);

    void PlaySFX(const std::string& sound) { PlaySFX(sound, sound); }
    // Plays the sound in every player's game. If there is no `sound`, it plays `otherSound`.
    void PlaySFX(const std::string& sound, const std::string& otherSound);
    static constexpr bool once = false, looped = true;                  // values for `loop`
    void PetAnim(std::string_view motion, bool loop, float speed = 1);  // plays the motion in every player's game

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
    bool IsAlly(const Pet_ControlEvent& other) const { return other.isMyCompanion && other.side == side; }
    bool PlayerFacesRight() const;
    bool IsInFrontRow() const { return petPositionIndex == 1 || petPositionIndex == 2; }
    bool IsOnPlayersRight() const;    // its place is there, as the player looks now
    bool IsOnScreen() const;          // the camera sees it
    bool IsRangedInFrontRow() const;  // an archer or mage in the front row
    virtual void ApplyTeamPosition();
    virtual bool ShowsQuestionMark() const { return kind != PetKind::SupportBuff; }  // when it has no target
    void Loop(std::string_view motion, float speed = 1);

    // --- Moving.cpp
    void FollowPlayer();
    virtual float PositionToDistance() const;  // x of its place beside the player
    float DistanceForRunning() const;          // how far ahead of that place it runs
    virtual float FollowSpeed() const { return .4f; }
    virtual bool RoamsNearPlayer() const;  // keeps near its player rather than at its place
    Vec3 SpotAt(float x) const;            // on its way: at its own height, or at the player's with two axes
    void Step(Vec3 to, float distance);
    void Run() { Loop(moveMotion, petMovementSpeedTimeScale); }
    void FaceToDestination(float x);
    void StopWandering() { isResting = isWandering = false; }
    virtual void ReturnToPosition();
    void RunAlongsidePlayer();
    virtual void ReturnNearPlayer();
    void PaceBesidePlayer();
    void RestOrWander();
    virtual void Wander();  // walks to a random place on its side of the player
    void StartResting();

    // --- Targets.cpp
    virtual const Combatant* Target() const;
    // Returns the living enemy with the lowest score among the candidates, the first one of equals; null if there is
    // none.
    const Combatant* FindLowestScoreEnemy(const std::function<bool(const Combatant&)>& isCandidate,
                                          const std::function<double(const Combatant&)>& scoreOf) const;
    void EnemyChecking();
    void HelpPlayerIfNeeded();
    virtual const Combatant* FindEnemy();  // chooses a new target; null if there is none
    const Combatant* ChooseEnemyInReach(const std::function<bool(float x)>& isNear, bool preferWeakest = false);
    bool CanReach(float distance, int attack) const;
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
    static void SetCompanionSkillInUse(bool reserved);  // only one companion of the stage may use its skill at a time
    virtual int ChooseAttackNumber() const;
    void PetAttack(int attack, Ref<Node> target, bool isPlayerTarget);
    bool IsAnotherSkillShown() const;
    void AttackNormal(int attack, Ref<Node> target);
    void StartSkill(Ref<Node> target, bool isPlayerTarget);
    void CastSkill(Ref<Node> target, bool isPlayerTarget);
    void ShootAtAllWhomSkillReaches(Ref<Node> target, bool isPlayerTarget);
    void FindAllAllies();
    Task SetAttack(int attack, Ref<Node> whom, float skillX = 0);
    virtual void Shoot(const std::string& motion, Ref<Node> whom, int shot, float skillX);
    Task CompleteAnim(std::string motion);
    Task TreantSkill();
    void MoveTreant();
    // Plays the motion. The behaviour ends when the motion does.
    virtual void Begin(PetBehaviourEvent behaviour, const std::string& motion);
    void EndSkill();  // if it used its skill, this lets other companions use theirs again
    virtual void FinishAction();
    void Leave(const std::string& motion);              // dies or disappears with this motion
    virtual bool Flinch(Ref<EnemyControlEvent> enemy);  // reacts to a hit; true if its health bar is to be shown
    bool InterruptAction();  // a hit ends its attack or skill, and the shots that were to follow
    bool ShowsCutScene() const;
    Task PetCutScene(Ref<Node> target, bool isPlayerTarget);  // then it uses its skill

    Ref<Node> leader;  // the root of its player's character
    bool isPlayerMoveAndNoBt = false;
    bool notHaveAttack2 = false;
    float speed = 0;    // units in each fixed step, now
    TaskHandle action;  // the task that ends what it does now
    TaskHandle scene;   // the cut scene before its skill
    std::string exitMotion = "Pause", moveMotion = "Running";
    bool givesPermanentBuffs = false;  // its buffs for other companions stay and add up
    bool isRandomFlee = false;         // it has chosen a place to walk to
    bool isBackToPosition = false;     // it is on its way back to its player
    bool resistsKnockback = false;     // no hit moves it, if it fights at close quarters

private:
    enum ModifierKind {  // what other companions' skills change
        AttackShare,
        AttackPoints,
        DefenceShare,
        DefencePoints,
        ReflectedDamage,
        MoveSpeedShare,
        AttackSpeedShare,
        ModifierKindCount
    };
    void LendTo(Pet_ControlEvent& other, ModifierKind stat, float value, float seconds);
    double WithBuffs(double base, ModifierKind share, ModifierKind points) const;
    void ApplyAttackBuffs();

    using AttackCounts = std::array<int, skillAttack + 1>;  // the index is the attack's number
    void CountAttacksInReach(float distance, AttackCounts& counts) const;
    static int ChooseAttackInReach(const AttackCounts& counts);
    Vec3 PlaceToAttack(Vec3 enemy) const;
    bool IsAtAttackDistance(Vec3 enemy) const;

    void UpdateQuestionMark();
    void UpdateSpeed();
    void VaryRandomSpeed();
    void UpdateReturnTimer();
    void CountDownRest();
    bool PauseForCutScene();
    void IdleAfterMotion();
    void Fire(const std::string& motion, Ref<Node> whom, int shotNumber, float skillX, bool isSecondShot);
    void Aim(EnemyBullet& bullet, int attack, int shotNumber, float skillX, bool isSecondShot) const;
    void MakeSkillShotLast(EnemyBullet& bullet, SkeletonAnimation& figure, bool isSecondShot) const;
    void KnockBack(Vec3 attackerPosition);
    Task ShakeAndPush(float distance);
    void Freeze(double damage);
    Task StunDone();
    void TakeDamage(double damage);
    void ShowHealthBar();
    void PetDyingAnim();
    void BuffPlayer();
    Ref<Pet_ControlEvent> HelperWithArea(Shape& area);
    Task PlayCutScene(Ref<Node> cutScene);
    void SetUpFigure();
    void RememberValuesWithoutBuffs();
    void MoveDuringAttack();
    void FightOrRest();
    struct Ends {  // x of both ends of the way on which it walks up and down
        float left, right;
    };
    Ends EndsOfPacing() const;
    void StartPacing(Ends ends);
    bool MustReachPlayersHeight() const;

    StatModifiers<Pet_ControlEvent, ModifierKindCount> statModifiers;
    std::array<double, ModifierKindCount> modifierTotals{};
    double baseAttackMin = 0, baseAttackMax = 0, baseDefence = 0;  // without buffs from other companions
    double basePvpAttackMin = 0, basePvpAttackMax = 0;             // its attack on players and their companions
    PetSupport withoutBuffs;

    float randomSpeedRate = 0, randomSpeed = .1f, speedTimer = 0;
    float tooFarFromPlayerSeconds = 0;  // how long it has been too far from its player
    bool playerFacedRight = false, isBackToPositionDone = false;
    float lastPlayerX = 0, timeForBackToPosition = 0;
    bool isResting = false, isWandering = false;  // without a target it does one or the other
    float remainingRestSeconds = 0, randomFlee = 0;
    bool isPacing = false, pacesRight = false;
    // In modes where characters also walk up and down: shifts the spot from which it attacks.
    Vec3 attackSpotOffset;
    float offsetFromPlayer = 0;
    // `questionTimer`: how long the player has fought while the companion had no target. `exhaustMarkSecondsLeft`: how
    // long it still shows the mark for a wrong place in the team.
    float questionTimer = 0, exhaustMarkSecondsLeft = 0;
    bool isTreantWillMove = false;
    float treanOrigPosition = 0;
};

class PetDamage : public Component {  // on a companion's blade or shot, whose box is on the same node or below
public:
    Ref<Node> parentCompanion;  // the companion's root; if not set, the root of this node
    Ref<EnemyBullet> shot;      // the shot on the same node; null on a blade

    static Ref<PetDamage> Of(const Shape& box);  // null if the box belongs to no companion
    Ref<Pet_ControlEvent> Companion();
    void OnCreated() override;

private:
    Ref<Node> cachedParent;
    Ref<Pet_ControlEvent> companion;
};
