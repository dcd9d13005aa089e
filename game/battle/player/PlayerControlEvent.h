// What happens to a character in battle: it is hit, stunned, frozen, falls and gets up again. Beside its controller.
#pragma once
#include "game/core/Game.h"

class ControllerScreen;
class EnemyControlEvent;
class GeneratorParent;
class PlayerController;
namespace engine {
class NetworkView;
}

// Lives as long as something holds the own character: a blow, a skill, a flinch. With the last of them it is free
// again, whatever has ended them.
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
    static Ref<PlayerControlEvent> playerControlEvent();                                   // its own; none without

    bool FallDownCount = false;  // the next hit on the ground throws it down
    bool isFreeze = false, isStun = false;
    float stunDuration = 0;
    double drainDamage = 0;                      // of the hit that froze it: the monster drinks it
    bool overDamage = false, showDamage = true;  // for a boss's skill that deals its damage itself

    Ref<SkeletonAnimation> Revive, HitEffect;
    Ref<Node> playerTextPosition;                              // where numbers rise
    Ref<Node> petFollowGround, petFollowMidAir, petFollowAir;  // where companions go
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
    void OnBattlingPlayer();  // it struck or was struck just now

    // Filled by the raid's bosses, whose skills differ.
    static inline std::function<void(PlayerControlEvent&, EnemyControlEvent& boss, const std::string& motion)>
        onBossHit;

    // --- What follows (Reactions.cpp)
    void SetAnimation(bool Loop, std::string_view Animation);
    Task CompleteHitAnim(std::string DoneAnim, float divisor, float addTime);  // then it can act again
    Task CompleteReviveAnim(std::string DoneAnim);
    Task StandUp(float time);
    void SetStun(float duration);
    void IsStun(bool on);
    void ActiveStunObj(bool on);
    void Freeze(double damage, bool isHitFront);
    static void ShowFrost(Node& who);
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
    void Flinch(bool isHitFront, bool isGrounded);
    void Stagger(const char* motion);
    void ReportKiller(const std::string& enemy);
    void ResetCamera(GeneratorParent& stage);
    void TurnToFall(bool isHitFront);
    static inline Ref<PlayerControlEvent> own;
    bool hitfront = false;
    float hitTint = 0;  // how much of the last hit one still sees
};

class MultiPlayerInfo : public Component {  // on each box that strikes for a player: whose it is
public:
    Ref<Node> player;  // the figure's node
    int skill = 0;     // its id, of a skill's box
};
