// What happens to a character in battle: it is hit, stunned, frozen, dies and gets up again. On the same node as its
// `PlayerController`.
#pragma once
#include "game/core/Game.h"

class ControllerScreen;
class EnemyControlEvent;
class GeneratorParent;
class PlayerController;
namespace engine {
class NetworkView;
}

// Exists while an action holds the own character: a blow, a skill, a flinch. The character is free again when none is
// left, however they have ended.
class PlayerAction {
public:
    PlayerAction() { count++; }
    ~PlayerAction() { count--; }
    PlayerAction(const PlayerAction&) = delete;
    static bool Any() { return count > 0; }

private:
    static inline int count = 0;
};

class PlayerControlEvent : public Component {
public:
    enum class PlayerBehaviourEvent { Attack, Walk, Jump, Hit, Dying, Idle, Clear };
    static inline PlayerBehaviourEvent playerBehaviourEvent = PlayerBehaviourEvent::Idle;  // the own character's
    static Ref<PlayerControlEvent> playerControlEvent();  // the own character's; null if there is none

    bool FallDownCount = false;  // the next hit on the ground throws it down
    bool isFreeze = false, isStun = false;
    float stunDuration = 0;
    double drainDamage = 0;  // damage of the hit that froze it: the monster heals itself by it
    // Set by `onBossHit`. overDamage: the hit kills. showDamage: the hit still costs health.
    bool overDamage = false, showDamage = true;

    Ref<SkeletonAnimation> Revive, HitEffect;
    Ref<Node> playerTextPosition;                              // where damage numbers appear
    Ref<Node> petFollowGround, petFollowMidAir, petFollowAir;  // places for companions that follow the character
    Ref<Node> stunObj;
    Ref<Text> respawnCooldownText;
    Ref<PlayerController> controller;
    Ref<NetworkView> m_photonview;

    // --- Hits (Damage.cpp). `Enemy`: the monster's name, or "Player:" and the attacker's.
    void PlayerTakeDamage(double totalEnemyDamage, bool isHitFront, const std::string& Enemy,
                          const std::string& EnemyAnimName = "", Ref<EnemyControlEvent> boss = {}, bool isCrit = false);
    void TakeRivalDamage(double damage, bool isHitFront, const std::string& attacker, bool fallDown, bool critical);
    void PlayerDodgeDamage();
    void PlayerAbsorbDamage();
    void InstantiateDamageText(double totalEnemyDamage, bool isCrit);
    void InstantiateOverDamageText();
    void ResetDrainDamage() { drainDamage = 0; }
    void OnBattlingPlayer();  // the character has hit or was hit just now

    // Set by `bosses/RaidSkills.cpp`: what a raid boss's skill does to the player.
    static inline std::function<void(PlayerControlEvent&, EnemyControlEvent& boss, const std::string& motion)>
        onBossHit;

    // --- Reactions (Reactions.cpp)
    void SetAnimation(bool Loop, std::string_view Animation);
    // waits for the motion (its duration / `divisor` + `addTime`), then frees the character
    Task CompleteHitAnim(std::string DoneAnim, float divisor = 1, float addTime = 0);
    Task CompleteReviveAnim(std::string DoneAnim);
    Task StandUp(float time);
    void SetStun(float duration);
    void IsStun(bool on);
    void EndStun() { IsStun(false); }
    void ActiveStunObj(bool on);
    void Freeze(double damage, bool isHitFront);
    static void ShowFreezeEffect(Node& who);
    void instantiateHitEffect(const std::string& skillName);
    void ResumeDying();
    void Die(bool isHitFront, bool isGrounded);
    void PlayerDyingAnimation(bool isGrounded);
    void RespawnCooldownText(const std::string& text);
    void RespawnCooldownActive(bool on);

    void DuringFreeze();
    void SnowDamage();

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void OnTriggerEnter(Shape& other) override;
    void OnTriggerExit(Shape& other) override;

private:
    void TakeBossBlow(Ref<EnemyControlEvent> boss, const std::string& motion, bool isHitFront);
    void LoseHealth(double damage, bool isCrit);  // and shows it to everybody in the room
    void Flinch(bool isHitFront, bool isGrounded);
    void Stagger(const char* motion);
    void StopFighting(ControllerScreen& buttons);
    void PlayDying();
    void EndDying();
    void EndRevival();
    void ReportKiller(const std::string& enemy);
    void ResetCamera(GeneratorParent& stage);
    void MirrorForFall(bool isHitFront);
    static inline Ref<PlayerControlEvent> own;
    bool hitfront = false;
    float hitTint = 0;  // how red the figure still is from the last hit: from 1 to 0
};

class MultiPlayerInfo : public Component {  // on each hit box of a player: says which player's box it is
public:
    Ref<Node> player;  // the figure's node
    int skill = 0;     // id of the skill, if it is a skill's box
};
