// What all characters in battle have in common, whoever moves them: the player on a stage, in the arena, before a boss.
// It sits on the figure; the node above it is what moves, and carries the view.
#pragma once
#include "game/battle/rules/Loans.h"
#include "game/core/Game.h"

class ControllerScreen;
class EnemyControlEvent;
namespace engine {
class Mover;
}

enum class PetBuff {  // what companions lend the player for a while
    HpRegen,
    MpRegen,
    AttackDamage,
    AttackSpeed,
    CritDamage,
    CritRate,
    SkillBonusDamage,
    HitRate,
    Def,
    DodgeRate,
    ArmorPoints,
    ReturnDamage,
    Poison,
    Stun,
    Freeze,
    Count
};

class PhotonControl : public Component {
public:
    enum class PlayerAttackCombo { FirstAttack, SecondAttack, ThirdAttack, FourthdAttack, Clear };

    Ref<SkeletonAnimation> player;  // `flipX` set: looks right
    Ref<ControllerScreen> controllerScreen;
    Ref<Mover> controller;
    Ref<Node> chargeObject, cameraParent, playerIcon;
    double playerHp = 0;  // as this game knows it: others' copies have no other

    float gravity = 10, totalJump = 0, delayJump = .05f;
    bool isPressJump = false, isJump = false;  // a first jump begins; a second one may follow
    bool isHit3 = false, isGuardCompleteAnim = false;
    bool isPlayerCanMoveLeft = true, isPlayerCanMoveRight = true, isCameraFollowPlayer = false;
    Vec3 movement, velocity;
    PlayerAttackCombo playerAttackCombo = PlayerAttackCombo::FirstAttack;
    int groundAttackCount = 1, airAttackCount = 1, curUsedSkillIndex = 0;
    float groundAttactResetTimer = 0, origPosX = 0;

    Ref<Node> closestEnemyToPlayer;
    List<Ref<Node>> rivals;                     // other players who may be struck
    List<Ref<EnemyControlEvent>> heldForSkill;  // stand still until the skill lets them go
    bool isReadyAttackAutoPlay = false, randomToAttackAgainAutoPlay = true, idleAutoPlay = false;
    float randomAttackTimerAutoPlay = 0;
    bool isGuideTutorialOpen = false, isBattling = false, isStanding = false;
    std::string LayerName;  // the tile it stands on

    void LendPlayer(PetBuff kind, int position, double change, float seconds);  // by the companion at that position
    Ref<Node> absorbDamageCompanion;  // takes this share of the player's damage
    float absorbShare = 0, absorbSeconds = 0;

    virtual void FindAllEnemySeenInCameraWhenAttack() {}  // the sword may hurt them again
    virtual void FindAllEnemySeenInCameraForSkill() {}    // they hold still for a skill
    virtual void AttackPressAir() {}
    virtual void AttackPressGround() {}
    virtual void ChangeArmor(int character) {}

    void Lent(int kind, double sum);

protected:
    Loans<PhotonControl, int(PetBuff::Count)> lent;
};

struct PlayerControllerParent {
    static Ref<PhotonControl> GetController();  // the own character's; none where there is none
    static inline std::function<Ref<PhotonControl>()> arena;
};
