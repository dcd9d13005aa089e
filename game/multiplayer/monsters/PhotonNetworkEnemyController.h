// Shares a monster with all games in the room. It is on the monster's root node, like the NetworkView. The room's
// master runs the monster and sends its state, which the copies in the other games follow; calls tell what happens only
// once. A call acts on the monster through which it comes: the monster's own id among its arguments is ignored.
#pragma once
#include "game/battle/rules/Exchange.h"

class EnemyControlEvent;
class EnemyInfo;

class PhotonNetworkEnemyController : public Component, public Told {
public:
    Ref<SkeletonAnimation> enemy;
    Ref<EnemyInfo> m_enemyInfo;
    Ref<EnemyControlEvent> m_enemyControlEvent;
    // If false, the monster's scale becomes 1 in the late stages.
    bool IsUseBeforeScale = true;
    int MapID = 0;  // the area of the map that the monster is in

    void State(Exchange& sync) override;

    // --- To the room's master, from the game whose player or companion has hit the monster
    void EnemyTakeDamage(double PlayerDamage, int DamageType, int PetSlot, int id);
    void EnemyDrains(double health, int id);  // health that the monster has drained from a player or companion
    void EnemyTakeDamageNormal(double PlayerDamage, int DamageType, int PetSlot, int id, std::string info);
    void EnemyEffect(int effect, int id);  // 0 freeze, 1 poison, 2 stun

    // --- How companions weaken the monster. Each call has one value for each companion slot: the first four calls tell
    // by what share, the other four for how many seconds. Each game counts the seconds down.
    using Slots = std::vector<float>;
    void TempEnemyDEF(double) {}  // the defence that is left: here it follows from the shares
    void TempPetSubtractAttackToEnemy(Slots value) { weaknessShares[0] = value; }
    void TempPetSubtractDefToEnemy(Slots value) { weaknessShares[1] = value; }
    void TempPetSubtractMovementSpeedToEnemy(Slots value) { weaknessShares[2] = value; }
    void TempPetSubtractAttackSpeedToEnemy(Slots value) { weaknessShares[3] = value; }
    void TempPetSubtractAttackToEnemyDuration(Slots value) { Weaken(0, value); }
    void TempPetSubtractDefToEnemyDuration(Slots value) { Weaken(1, value); }
    void TempPetSubtractMovementSpeedToEnemyDuration(Slots value) { Weaken(2, value); }
    void TempPetSubtractAttackSpeedToEnemyDuration(Slots value) { Weaken(3, value); }

    // --- What a hit shows in the other games
    void EnemyBounce(std::string Name, bool isLowerPosition, int monsterId, int type, std::string colName,
                     int playerViewID, bool isLeft);
    void EnemyHitAnim(std::string monsterName, std::string colTagOfObject, float colPosition, std::string colName,
                      int rand1, int rand2, std::string playerComboAttack, int Id);
    void DodgeDamage(int Id);
    void InstantiateDamageText(double totDamage, std::string colorForText, int Id);
    void HitEffects1(float randHitEffect, int Id);
    void InstantiateSkillHitEffect(std::string skillNameUsed, bool isFlipX, int playerId, int Id);
    void InstantiatePetHitEffect(std::string colName, float colPosition, int Id);

    // --- Calls from the room's master
    void MonsterName(std::string, int) {}  // each game names its copies itself
    void UpdateMonsterDying(int Id, float timescale);
    void InstantiateBullet(std::string attackAnim, int destinationId, int Id, int counter1);
    void SummonActiveMonster(int Count, int Id, bool active);
    void MonsterRegen(int id, Vec3 spawnPos);
    void EnemyPlaySFX(std::string audioName, int type, bool loop, float delay);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFixedStep() override;

private:
    void SetScale();
    void SetUpRemoteCopy();
    Task PlaceIfLeft();
    void EnterStage();
    Task HideIfDead();
    void SyncHealthAndPlace(Exchange& sync);
    void SyncBehaviour(Exchange& sync);  // its motion, and what the next master needs to run it
    void SyncMotion(Exchange& sync);
    void SyncStatusEffects(Exchange& sync);  // freeze, poison, stun
    void SyncHitSparks(Exchange& sync);
    void SyncBossBars(Exchange& sync);
    void SyncHealthBar(Exchange& sync);
    void SyncAttack(Exchange& sync);
    void SyncBoss(Exchange& sync);
    void TakeHealth(const Value& received);
    void ReportDeath();
    void ShowDeath();
    bool IsPlaced() const { return Mine() || way.HasGoal(); }  // a new copy stands at the screen's edge for a moment
    bool WasJustHit() const;                                   // the room's master may not know of that hit yet
    void Weaken(std::size_t weakness, const Slots& seconds);

    Way way;
    std::string tempLayerName;  // name of the tile to which `way` is relative
    std::array<Slots, 4> weaknessShares;
    double deathTime = 0;
};
