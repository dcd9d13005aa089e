// A fighter in the arena that the game controls in place of a player: it chases, strikes, casts and flees. It belongs
// to the room: the game of the room's master decides what it does, the other players' games show it, and the next
// master's game goes on with it.
#pragma once
#include "engine/core/Shared.h"
#include "game/battle/player/PhotonControl.h"

class AIPlayerData;

class AIControlEvent_Arena : public PhotonControl {
public:
    enum class Status { Idle, Run, RunAway, Chase, Attack, Skill, Threat, Die, Hit };

    Ref<Image> hpBarImage;
    Ref<Text> nameText;
    Ref<SkeletonAnimation> HitEffect;
    Ref<Node> playerTextPosition;
    Shared<AIPlayerData> aiPlayerData;
    Status m_status = Status::Idle;

    static Ref<Node> Make(int side, int aiDataIndex);  // makes one in all players' games; called by the room's master

    // --- As a fighter
    double Hp() const override { return hp; }
    Numbers CombatStats() const override;
    const ArenaPlayerData& Data() const override;
    void TakeDamage(double damage, bool isHitFront, bool isCrit) override;
    void ShowShieldHit() override;

    // Uses a skill. Returns how many seconds it takes, or 0 if the fighter lacks the skill or the mana.
    float DoSkill(const std::string& skillName);

    // --- What all players see of it; AI_PhotonController calls these in the other players' games
    void HpSliderChange(float fillamount);  // sets its health to that share of the whole
    void InstantiateHitEffect(const std::string& effect);
    void ShowDamageText(const std::string& kind, double damage);
    void InstantiateSkillEffect(const std::string& skillName);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnTriggerEnter(Shape& other) override;

private:
    Task InsteadStart();  // waits until the data of its player are loaded, then starts the fighter
    Task NowStatus();     // does what its status says, again and again
    Task ActByStatus();
    Task Wait();
    Task Move();
    Task Attack();
    Task Skill();
    void SpawnCompanions();
    Task FirstPattern();
    Task WaitPattern();  // until its target moves, for 3 seconds at most
    void ChaseCheck();
    void RunAway();
    bool RunsOn();  // at its destination
    Ref<Node> KeepOrChooseTarget();
    void Face(Vec3 at);
    float PlayAnim(const std::string& motion, bool loop);  // returns the motion's length in seconds
    void PlayVoice(const std::string& sound);
    Task Hit(bool isHitFront, double damage);
    void Die(bool isHitFront);
    Vec3 Place() const;

    int aiDataIndex = 0;  // its position among the fighters of its side, 0 to 2
    double hp = 1;        // until `aiPlayerData` is known, a share of the whole
    float mp = 0;
    Ref<Node> m_target;
    Vec3 destination;
    bool secondPattern = false;               // its next attack is a skill
    int runAwayRate = 2;                      // after fleeing it runs on with a chance of 1 in this number
    std::map<std::string, double> readyFrom;  // by skill: the real time from which it can be used again
};
