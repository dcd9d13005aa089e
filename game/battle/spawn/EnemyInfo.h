// A monster's combat stats, health and health bar. All damage to it goes through `EnemyTakeDamage`.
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
    std::string kind;  // its name in `monsterKinds`, while its figure can be another monster's
    int EnemyLevel = 1;
    double origEnemyHp = 0, tempEnemyHp = 0, tempHP = 0, tempBossHp = 0;
    double prevHP = 0;  // the health with which its next life begins, if that is less than the full health
    double InitBaseEnemyAttack = 0, InitMaxEnemyAttack = 0, tempBaseEnemyAttack = 0, tempMaxEnemyAttack = 0;
    double tempEnemyDEF = 0;
    int tempCritRate = 0, tempCritDamage = 0;
    int EventPoints = 0, ExperienceBonus = 0, m_nSiegeType = 0;
    bool wasDead = false;   // it has died: no more damage counts
    bool fellHere = false;  // it has died, and this game has decided so, as the room's master
    double DrainDamage = 0;
    int ImageCount = 0, buffCount = 0;
    // IsSkillPlay: a skill protects it from damage. OneSkill: the boss Malika has risen once already.
    bool IsSkillPlay = false, OneSkill = false;

    struct SkillDamage {  // of a boss's skill: the share of its victim's health that it takes, and the seconds of stun
        float healthShare = 0, stun = 0;
    };
    std::array<SkillDamage, 3> skillDamage;
    float curSkillDamagePerPlayerHp = 0, curSkillUseStun = 0;  // the two values of the skill that it uses now
    // called in every game as a motion begins: sets the two values above
    void SelectSkillDamage(std::string_view motion);
    // Returns the share of the victim's health that this hit takes. Further hits of the same motion take none.
    float UseHealthShareOn(const Component& victim);
    // Call it for each hit. Returns false if it does not count, as the last one was less than half a second ago.
    bool CountNewHit(const Component& victim);
    float aoeRatio = 1, skill1Ratio = 1, skill2Ratio = 1, skill3Ratio = 1;

    struct Sound {
        float delay = 0, from = 0;  // seconds: its delay after the motion's start; how much of the sound is skipped
    };
    std::array<Sound, 3> attackSounds;
    std::array<Sound, 5> skillSounds;

    // In the temple: the monster's area, its position there, and the number of that position.
    Ref<CooperativeDungeonSpawnPoint> spawnData;
    Vec3 spawnPos;
    int posToPlayer = 0;

    Ref<Image> foregroundHp;      // the health bar above it, shown for two seconds after each hit
    float hpBarCount = 0;         // seconds for which the bar still shows
    List<Ref<Image>> BossHPList;  // a boss's bar, in parts: the first one empties first
    Ref<SharedBoss> shared;       // set for a boss whose health is kept by the room
    List<int> buffType;           // a raid boss's buffs, and their texts
    List<std::string> buffStr;

    Numbers CombatStats() const;
    bool Dead() const { return tempEnemyHp < 1; }

    // Called in the room master's game. `DamageType`: 1 a blow or poison, 2 a skill, 3 a companion, 4 a skill of the
    // companion in `PetSlot`. `dealer`: the attacking player's number in the room; 0: this game's player.
    void EnemyTakeDamage(double PlayerDamage, int DamageType, int PetSlot = 0, int dealer = 0);
    void LowerHealthTo(double health);  // for a boss's shared health, which only falls: a higher number is out of date
    // does the damage here, or sends it to the room master's game
    void SendDamage(double PlayerDamage, int DamageType, int PetSlot = 0);
    void AddDrainedHealth(double health);  // health that it has taken from a victim; the room's master adds it up
    void ReturnDamage(double totalDamage);
    void InstantiateDamageText(double totDamage, const std::string& colorForText);
    void ChangeForegroundHp(float fillAmount, bool active);
    void EnemyHitPoints();             // sets its health at the start of a new life
    void PlayVoice(const char* what);  // `what`: "Hit" or "Dying"
    void OnHit();                      // called after each hit, in the games of all players

    std::vector<Value> Data() const;  // its present stats and health, with which it can be made again
    static std::vector<Value> AddAreaData(std::vector<Value> data, CooperativeDungeonSpawnPoint& area, int placeInArea,
                                          const std::array<SkillDamage, 3>& skillDamages);  // for the temple's monsters

    // Packs and reads the health that the room's master sends to the other players' games. MarshallingData returns
    // false if the data cannot be read.
    Value SerializationData();
    bool MarshallingData(const Value& data);

    void OnCreated() override;
    void OnFrame() override;

protected:
    virtual void Init(const std::vector<Value>& data);  // reads its stats from its network view's data
    virtual void Alive();
    virtual void Die(int DamageType, int PetSlot);

    Ref<EnemyControlEvent> monster;

private:
    void ReadAreaData(const std::vector<Value>& data);  // reads the data that only temple monsters have
    void LoadSounds();
    void CountKill(int DamageType, int PetSlot);
    void Poison();
    List<const Component*> victimsOfCurrentSkill;
    std::map<int, double> lastHitTimes;  // game time of the last hit, by the victim's node id
    int poisonDurationCounter = 0;       // whole seconds of poison that were left when it last did damage
};
