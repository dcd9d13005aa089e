// A monster's numbers, its bar, and the only door through which damage reaches it.
#pragma once
#include <map>

#include "engine/core/Value.h"
#include "game/core/Game.h"

class EnemyControlEvent;
class CooperativeDungeonSpawnPoint;
class SharedBoss;
struct Numbers;

class EnemyInfo : public Component {
public:
    std::string OriginalName, m_strBossName;
    int EnemyLevel = 1;
    double origEnemyHp = 0, tempEnemyHp = 0, tempHP = 0, prevHP = 0, tempBossHp = 0;
    double InitBaseEnemyAttack = 0, InitMaxEnemyAttack = 0, tempBaseEnemyAttack = 0, tempMaxEnemyAttack = 0;
    double tempEnemyDEF = 0;
    int tempCritRate = 0, tempCritDamage = 0;
    int EventPoints = 0, ExperienceBonus = 0, m_nSiegeType = 0;
    bool wasDead = false;  // feels nothing more
    double DrainDamage = 0;
    int ImageCount = 0, buffCount = 0;
    bool IsSkillPlay = false, OneSkill = false;  // nothing hurts it meanwhile

    struct SkillDamage {  // of a boss's skill: a share of the struck one's health, and how long it stuns
        float healthShare = 0, stun = 0;
    };
    std::array<SkillDamage, 3> skillDamage;
    float curSkillDamagePerPlayerHp = 0, curSkillUseStun = 0;  // of what it does now
    void SelectSkillDamage(
        std::string_view motion);  // as it begins; sets them, in every game: each works out its own hits
    float HealthShareFor(const Component& victim);  // of its health, by the first hit of each motion only
    bool IsNewHitOn(const Component& victim);       // not one that has met it just now
    float aoeRatio = 1, skill1Ratio = 1, skill2Ratio = 1, skill3Ratio = 1;

    struct Sound {
        float delay = 0, from = 0;  // seconds after the motion's start; into the clip
    };
    std::array<Sound, 3> attackSounds;
    std::array<Sound, 5> skillSounds;

    Ref<CooperativeDungeonSpawnPoint> spawnData;  // the area of a temple's monster; its place there and its number
    Vec3 spawnPos;
    int posToPlayer = 0;

    Ref<Image> foregroundHp;      // the bar above it; hidden but for two seconds after each hit
    float hpBarCount = 0;         // seconds left of them
    List<Ref<Image>> BossHPList;  // a boss's bar, in the order in which its parts empty
    Ref<SharedBoss> shared;       // many fight it
    List<int> buffType;           // what makes a raid's boss stronger, and its words
    List<std::string> buffStr;

    Numbers CombatStats() const;
    bool Dead() const { return tempEnemyHp < 1; }

    // Where it leads. 1 a blow or poison, 2 a skill, 3 a companion, 4 a companion's skill (of that slot). `dealer`: his
    // number in the room; 0: this game's player.
    void EnemyTakeDamage(double PlayerDamage, int DamageType, int PetSlot, int dealer = 0);
    void LowerHealthTo(double health);  // a shared health only falls: another tale of it that is further on is true
    void SendDamage(double PlayerDamage, int DamageType, int PetSlot);  // here, or to the game that leads
    void AddDrainedHealth(double health);  // of whom it has struck: what it lives on is known where it leads
    void ReturnDamage(double totalDamage);
    void InstantiateDamageText(double totDamage, const std::string& colorForText);
    void ChangeForegroundHp(float fillAmount, bool active);
    void EnemyHitPoints();             // a new life
    void PlayVoice(const char* what);  // "Hit", "Dying"
    void OnHit();                      // somebody has struck it: in every game

    std::vector<Value> Data() const;  // a copy made of it goes on where this one stands
    static std::vector<Value> AddAreaData(std::vector<Value> data, CooperativeDungeonSpawnPoint& area, int placeInArea,
                                          const std::array<SkillDamage, 3>& skillDamages);  // of the temple

    // What the one who leads tells of its health.
    Value SerializationData();
    bool MarshallingData(const Value& data);

    void OnCreated() override;
    void OnFrame() override;

protected:
    virtual void Init(const std::vector<Value>& data);  // its numbers, as the view brings them
    virtual void Alive();
    virtual void Die(int DamageType, int PetSlot);

    Ref<EnemyControlEvent> monster;

private:
    void ReadAreaData(const std::vector<Value>& data);  // in its area of the temple
    void LoadSounds();
    void CountKill(int DamageType, int PetSlot);
    void Poison();
    List<const Component*> hitByCurrentSkill;
    std::map<int, double> lastHitTimes;  // by the struck one's node; on the scaled clock
    int poisonDurationCounter = 0;       // the second of its last tick
};
