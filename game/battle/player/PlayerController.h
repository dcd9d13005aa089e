// The player's character on the field: runs, jumps, strikes, by stick and buttons or by itself. On the copies of other
// players it is switched off: those are moved by what their games tell.
#pragma once
#include "game/battle/player/PhotonControl.h"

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
    void ChangeFlipX(bool flipX);
    void ChangeLookAtByFlipX(bool flipX);
    static inline std::function<void(PlayerController&, bool right)> onLook;  // what travels tells it
    void SkeletonChange(std::string_view animationName, bool looping, float timeScale, float mix = 0);
    void EndAnimation();  // stands, once the stage is won

    // --- Attacks (Attacks.cpp)
    void AttackPressGround() override;
    void AttackPressAir() override;
    void FindAllEnemySeenInCameraWhenAttack() override;
    void FindAllEnemySeenInCameraForSkill() override;
    bool FindClosestEnemyHitSlashEffect();

    // --- By itself (AutoPlay.cpp)
    Ref<Node> AutoPlayClosestEnemy(bool includePlayer);
    Ref<Node> FindClosestEnemy();
    void PlayerFaceToEnemy();
    void ActivePKTargetList(bool add);

    void ChangeArmor(int character) override;

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixed() override;
    void OnDestroyed() override;

private:
    static inline Ref<PlayerController> own;
};
