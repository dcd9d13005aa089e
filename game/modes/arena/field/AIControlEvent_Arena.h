// A fighter that the game moves, on the arena's field: chases, strikes, casts, flees. It is an object of the room: the
// game that leads decides about it, all others show it, and the next one that leads goes on with it.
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

    static Ref<Node> Make(int side, int aiDataIndex);  // in all games; only who leads does

    // --- As a fighter
    double Hp() const override { return hp; }
    Numbers CombatStats() const override;
    const ArenaPlayerData& Data() const override;
    void TakeDamage(double damage, bool isHitFront, bool isCrit) override;
    void ShowShieldHit() override;

    // Pays for this skill and begins it: how long it lasts, 0 if it cannot.
    float DoSkill(const std::string& skillName);

    // --- What others see of it (AI_PhotonController)
    void HpSliderChange(float fillamount);  // its health is that share
    void InstantiateHitEffect(const std::string& effect);
    void ShowDamageText(const std::string& kind, double damage);
    void InstantiateSkillEffect(const std::string& skillName);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnTriggerEnter(Shape& other) override;

private:
    Task InsteadStart();  // once it is known whom it is like
    Task NowStatus();     // does what its status says, again and again
    Task Wait();
    Task Move();
    Task Attack();
    Task Skill();
    void SpawnCompanions();
    Task FirstPattern();
    Task WaitPattern();  // for the other one to move
    void ChaseCheck();
    void RunAway();
    bool Arrived();  // and runs no further
    Ref<Node> Target();
    void Face(Vec3 at);
    float PlayAnim(const std::string& motion, bool loop);  // its length
    void PlayVoice(const std::string& sound);
    Task Hit(bool isHitFront, double damage);
    void Die(bool isHitFront);
    Vec3 Place() const;

    int aiDataIndex = 0;  // its place among its side's
    double hp = 1;        // full, until it is known
    float mp = 0;
    Ref<Node> m_target;
    Vec3 destination;
    bool secondPattern = false;           // it begins with a skill
    int runAwayRate = 2;                  // one chance in so many that it runs on
    std::map<std::string, double> ready;  // skills, by the real time from which on they can be used
};
