// The player's character on the field: it runs, jumps and strikes, by stick and buttons or in auto play. On other
// players' characters this component is switched off: those players' games send their movements.
#pragma once
#include "game/battle/player/AutoPlay.h"
#include "game/battle/player/PhotonControl.h"

class ForestGenerator;
class PlayerController_Camera;
class PlayerController_CameraManager;
namespace engine {
class NetworkView;
}

class PlayerController : public PhotonControl {
public:
    static Ref<PlayerController> playerController();  // the own character's; null if there is none
    static const List<PlayerController*>& All();      // also those of other players, oldest first

    bool isDown = false;  // lies knocked down
    Ref<SkeletonAnimation> auraAnimation, titleCostumeAnimation;
    Ref<PlayerController_CameraManager> m_pCameraManager;
    Ref<Node> parent;  // the node that moves
    Ref<NetworkView> parentPhotonView;
    Ref<Node> NormalAttackObj;  // the sword's box

    bool IsMine() const;
    bool IsGrounded() const;  // always true with two axes, where nobody jumps
    void ChangeFlipX(bool flipX);
    void ChangeLookAtByFlipX(bool flipX);
    static constexpr bool once = false, looped = true;  // values for `looping`
    void SkeletonChange(std::string_view animationName, bool looping, float timeScale = 1, float mix = 0);
    void Play(std::string_view animation, bool looping, float timeScale = 1);  // unless it plays already
    void PlayIdle() { Play("[Battle] Idle1", looped); }
    void PlayRun();
    void Walk(int directionX, int directionY);  // one step: 1 is right or up, -1 left or down (TwoAxes.cpp)
    void EndAnimation();                        // makes the character stand idle after a victory, in some modes
    void StartBattling() {
        isBattling = true;
        onBattleTimer = 0;
    }

    // --- Attacks (Attacks.cpp)
    void AttackPressGround() override;
    void AttackPressAir() override;
    void FindAllEnemySeenInCameraWhenAttack() override;
    void FindAllEnemySeenInCameraForSkill() override;
    bool FindClosestEnemyHitSlashEffect();
    void BeginAttack();            // call it before each blow: the sword may then hurt all monsters in view
    void ResumeStoppedMonsters();  // lets monsters move again that stood still for a skill

    // --- Targets (AutoPlay.cpp)
    void TargetNearestEnemy();
    Ref<Node> AutoPlayClosestEnemy(bool includePlayer);
    Ref<Node> FindClosestEnemy();
    void PlayerFaceToEnemy();

    void ChangeArmor(int character) override;

    // --- Fights between players (Fighter.cpp)
    bool IsOnField() const override;
    double Hp() const override;
    Numbers CombatStats() const override;
    const ArenaPlayerData& Data() const override;
    void TakeDamage(double damage, bool isHitFront, bool isCrit) override;
    void ShowShieldHit() override;
    float ShieldDrainRate() const override { return playerShieldDrainRate; }
    static ArenaPlayerData OwnArenaData();  // the present stats of the own character

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixedStep() override;
    void OnDestroyed() override;

private:
    void ResumeAfterReconnect();
    void CountDownStun();
    void CountDownBuffs();
    void ReturnToIdle();
    bool IsActionBlocked(const ForestGenerator& stage);  // whether a pause, a cut scene or a knock-down stops it
    void UpdateIsStanding();
    void KeepInsideField();
    void UpdateAction();
    void MoveByJoystick();
    void RunStandOrFall(int directionX, bool isStickDown);
    void Run(int directionX);
    void AllowSpecialComboBriefly();
    void MoveSideways(float speed);
    void DownPress();
    float RunSpeed() const;
    void Jump();
    void JumpFromGround();
    void JumpInAir();
    void SendJump();
    Task Rise(float delay = 0, float upSpeed = 0);
    void CheckIfPlayerIsGrounded();  // moves the character, and lets it fall
    void MoveAndFall() { CheckIfPlayerIsGrounded(); }
    void StandIdleIfWon() { EndAnimation(); }  // in some modes
    void Land();
    void FallWhileFrozen(bool canFall);

    void Swing(int comboStep);
    void SetPlayerAttackSFX(int comboStep);
    Task ComboTimer(float blowSeconds, float restSeconds);
    void PlayBlowSound();
    void StepForward();
    Task AerialTimer();
    Task ShakeCameraLater();

    void MoveByJoystickOnTwoAxes();  // (TwoAxes.cpp)
    void HoldPosition();             // (TwoAxes.cpp) keeps the character at its place in modes without walking
    bool IsAwayFromItsPlace() const;
    void RunBackToItsPlace();
    bool IsTargetInReach() const;
    void MatchDepthToHeight();

    void DashToEnemy();

    std::unique_ptr<AutoPlay> autoPlay;
    static inline Ref<PlayerController> own;
    void SendDamageText(const std::string& kind);
    mutable std::shared_ptr<ArenaPlayerData> knownData;  // what `Data()` returns
    float onBattleTimer = 0, onStandingTimer = 0;
    Vec2 lastPosition;
};
