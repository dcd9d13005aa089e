// The base of all characters in battle: the player's own, other players', the arena's opponents. It sits on the
// figure's node; the parent node is what moves, and has the network view.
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

enum class PetBuff {  // what companions give the player for a while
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
    double playerHp = 0;  // last known health; see `Hp` for the own character's
    int side = 0;         // see `Combatant`
    int skill = 0;        // id of the last skill that it used; the skill's hit boxes carry it

    // --- Each kind of character overrides these
    virtual bool IsOnField() const;  // whether other fighters may fight it now
    virtual double Hp() const { return playerHp; }
    virtual Numbers CombatStats() const;          // its stats for the damage formulas, with all present buffs
    virtual const ArenaPlayerData& Data() const;  // its stats at the start of the fight
    // called in the game of the character's player; damage 0: a miss
    virtual void TakeDamage(double damage, bool isHitFront = false, bool isCrit = false) {}
    virtual void ShowShieldHit() {}                      // shows that its shield has taken a hit
    virtual float ShieldDrainRate() const { return 1; }  // seconds that its shield loses in a second
    static constexpr float playerShieldDrainRate = 4;    // a shield lasts a quarter of its stated time

    float gravity = 10, totalJump = 0, delayJump = .05f;
    bool isPressJump = false, isJump = false;  // the first jump begins; a second one may follow
    bool isPlayerCanMoveLeft = true, isPlayerCanMoveRight = true;
    Vec3 movement, velocity;
    PlayerAttackCombo playerAttackCombo = PlayerAttackCombo::FirstAttack;
    int groundAttackCount = 1, airAttackCount = 1, curUsedSkillIndex = 0;
    float groundAttactResetTimer = 0, origPosX = 0;

    Ref<Node> closestEnemyToPlayer;
    List<Ref<EnemyControlEvent>> monstersStoppedBySkill;  // these stand still until the skill lets them go
    bool isBattling = false, isStanding = false;
    std::string LayerName;  // name of the tile that it stands on

    void ApplyBuff(PetBuff kind, int companionSlot, double change, float seconds);  // from the companion in this slot
    Ref<Node> absorbDamageCompanion;  // takes a share of the character's damage
    float absorbedDamageShare = 0, absorbSeconds = 0;

    virtual void FindAllEnemySeenInCameraWhenAttack() {}  // the sword may hurt the monsters in view again
    virtual void FindAllEnemySeenInCameraForSkill() {}    // monsters in view stand still for a skill
    virtual void AttackPressAir() {}
    virtual void AttackPressGround() {}
    virtual void ChangeArmor(int character) {}

    void ApplyStatModifier(int kind, double sum);

    void OnDestroyed() override;

protected:
    void RegisterFighter();  // adds it to the list of characters on the field
    StatModifiers<PhotonControl, int(PetBuff::Count)> statModifiers;
};

struct PlayerControllerParent {
    static Ref<PhotonControl> GetController();  // the own character's; null if there is none
};
