// What all characters in battle have in common, whoever moves them: the player on a stage, in the arena, before a boss.
// It sits on the figure; the node above it is what moves, and carries the view.
#pragma once
#include "game/battle/rules/StatModifiers.h"
#include "game/core/Game.h"

class ControllerScreen;
struct ArenaPlayerData;
struct Numbers;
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
    int side = 0;         // see `Combatant`
    int skill = 0;        // the id of the last one; its boxes carry it

    // --- Whoever moves it: stick, another game, or this one
    virtual bool IsOnField() const;  // on the field: others may fight it
    virtual double Hp() const { return playerHp; }
    virtual Numbers CombatStats() const;                                     // now, as striker and as struck
    virtual const ArenaPlayerData& Data() const;                             // as the fight began
    virtual void TakeDamage(double damage, bool isHitFront, bool isCrit) {}  // in its owner's game; 0: a miss
    virtual void ShowShieldHit() {}                                          // tells that its shield has taken a hit
    virtual float ShieldDrainRate() const { return 1; }                      // what a second takes from it
    static constexpr float playerShieldDrainRate = 4;                        // it is meant to last a quarter

    float gravity = 10, totalJump = 0, delayJump = .05f;
    bool isPressJump = false, isJump = false;  // a first jump begins; a second one may follow
    bool isHit3 = false, isGuardCompleteAnim = false;
    bool isPlayerCanMoveLeft = true, isPlayerCanMoveRight = true, isCameraFollowPlayer = false;
    Vec3 movement, velocity;
    PlayerAttackCombo playerAttackCombo = PlayerAttackCombo::FirstAttack;
    int groundAttackCount = 1, airAttackCount = 1, curUsedSkillIndex = 0;
    float groundAttactResetTimer = 0, origPosX = 0;

    Ref<Node> closestEnemyToPlayer;
    List<Ref<EnemyControlEvent>> heldMonsters;  // stand still until the skill lets them go
    bool isBattling = false, isStanding = false;
    std::string LayerName;  // the tile it stands on

    void ApplyBuff(PetBuff kind, int companionSlot, double change, float seconds);  // by the companion at that position
    Ref<Node> absorbDamageCompanion;  // takes this share of the player's damage
    float absorbedDamageShare = 0, absorbSeconds = 0;

    virtual void FindAllEnemySeenInCameraWhenAttack() {}  // the sword may hurt them again
    virtual void FindAllEnemySeenInCameraForSkill() {}    // they hold still for a skill
    virtual void AttackPressAir() {}
    virtual void AttackPressGround() {}
    virtual void ChangeArmor(int character) {}

    void ApplyStatModifier(int kind, double sum);

    void OnDestroyed() override;

protected:
    void RegisterFighter();  // as one of all on the field; `OnDestroyed` ends that
    StatModifiers<PhotonControl, int(PetBuff::Count)> statModifiers;
};

struct PlayerControllerParent {
    static Ref<PhotonControl> GetController();  // the own character's; none where there is none
};
