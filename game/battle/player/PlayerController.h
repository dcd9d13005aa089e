// The player's character on the field: runs, jumps, strikes, by stick and buttons or by itself. On the copies of other
// players it is switched off: those are moved by what their games tell.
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
    static Ref<PlayerController> playerController();  // the own character's; none if there is none
    static const List<PlayerController*>& All();      // others' copies too, oldest first

    bool isDown = false;  // lies knocked down
    Ref<SkeletonAnimation> auraAnimation, titleCostumeAnimation;
    Ref<PlayerController_CameraManager> m_pCameraManager;
    Ref<Node> parent;  // what moves
    Ref<NetworkView> parentPhotonView;
    Ref<Node> NormalAttackObj;  // the sword's box

    bool OwnedHere() const;
    bool Grounded() const;  // with two axes there is no air
    void ChangeFlipX(bool flipX);
    void ChangeLookAtByFlipX(bool flipX);
    void SkeletonChange(std::string_view animationName, bool looping, float timeScale, float mix = 0);
    void Play(std::string_view animation, bool looping, float timeScale = 1);
    void Walk(int directionX, int directionY);  // a step (TwoAxes.cpp)
    void EndAnimation();      // stands, once the stage is won
    void StartBattling() { isBattling = true, onBattleTimer = 0; }

    // --- Attacks (Attacks.cpp)
    void AttackPressGround() override;
    void AttackPressAir() override;
    void FindAllEnemySeenInCameraWhenAttack() override;
    void FindAllEnemySeenInCameraForSkill() override;
    bool FindClosestEnemyHitSlashEffect();
    void StrikeOut();          // a blow begins
    void ReleaseAfterSkill();  // who stood still for it

    // --- Whom it fights (AutoPlay.cpp)
    void TakeNearest();
    Ref<Node> AutoPlayClosestEnemy(bool includePlayer);
    Ref<Node> FindClosestEnemy();
    void PlayerFaceToEnemy();

    void ChangeArmor(int character) override;

    // --- As a fighter among players (Fighter.cpp)
    bool Stands() const override;
    double Hp() const override;
    Numbers AsNumbers() const override;
    const ArenaPlayerData& Data() const override;
    void Suffer(double damage, bool isHitFront, bool isCrit) override;
    void Absorb() override;
    float ShieldPace() const override { return playersShieldPace; }
    static ArenaPlayerData OwnData();  // from the character's state

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixed() override;
    void OnDestroyed() override;

private:
    void ComeBack();
    void ComeToRest();
    bool IsHeld(const ForestGenerator& stage);  // pause, cut scene, guide
    void NoticeStanding();
    void KeepInside();
    void Act();
    void ByHand();
    void StartRun(bool upwards);
    void OpenSpecialCombo();
    void Press(float speed);
    void DownPress();
    float RunSpeed() const;
    void Jump();
    void TellJump(bool isSecondJump);
    Task Rise(float delay, float upSpeed);
    void CheckIfPlayerIsGrounded();  // falls and moves

    void Swing(int comboStep);
    void SetPlayerAttackSFX(int comboStep);
    Task ComboTimer(float firstTime, float secondTime);
    Task AerialTimer();
    Task ShakeLater();

    void WalkByStick();  // (TwoAxes.cpp)
    void HoldPlace();  // where nobody walks about
    void KeepDepth();

    void DashToEnemy();

    std::unique_ptr<AutoPlay> byItself;
    static inline Ref<PlayerController> own;
    void TellText(const std::string& kind);
    mutable std::shared_ptr<ArenaPlayerData> told;  // by its owner's game
    float onBattleTimer = 0, onStandingTimer = 0;
    Vec2 nowPosition;
};
